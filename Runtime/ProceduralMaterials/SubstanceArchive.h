#pragma once
#include "Runtime/Objects/NamedObject.h"
#include <map>
#include <memory>
#include <string>

/// What a package holds. Materials share it, so that the worker can link them while the package is unloaded.
class SubstancePackage : public Labeled<MemLabel::Substance> {
public:
    using Bytes = Vector<uint8_t, MemLabel::Substance>;

    std::span<const uint8_t> GetData() const { return m_Assembly; }
    size_t GetSize() const { return m_Assembly.size(); }

    // What was linked for one material alone, by the name of its prototype: the next one needn't be linked. Calls come
    // while materials are being packed, one at a time.
    bool SaveLinkedData(const std::string& prototype, std::span<const uint8_t> bytes);
    bool HasLinkedData(const std::string& prototype) const { return m_Linked.contains(prototype); }
    std::span<const uint8_t> GetLinkedData(const std::string& prototype) const; // empty when there are none

private:
    friend class SubstanceArchive;
    Bytes m_Assembly;
    std::map<std::string, Bytes> m_Linked;
};

/// A file's package: the graphs that procedural materials draw.
class SubstanceArchive : public NamedObject {
    ENGINE_CLASS(SubstanceArchive, NamedObject, 184)
public:
    const std::shared_ptr<SubstancePackage>& GetPackage() const { return m_Package; }
    void SetData(std::span<const uint8_t> assembly);

private:
    std::shared_ptr<SubstancePackage> m_Package = std::make_shared<SubstancePackage>();
};
