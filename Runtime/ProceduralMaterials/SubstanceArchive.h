#pragma once
#include "Runtime/Objects/NamedObject.h"
#include <map>
#include <memory>
#include <string>

/// A package's bytes. Materials share them, so that the worker can link while the archive is unloaded.
class SubstancePackage : public Labeled<MemLabel::Substance> {
public:
    using Bytes = Vector<uint8_t, MemLabel::Substance>;

    std::span<const uint8_t> GetData() const { return m_Assembly; }
    size_t GetSize() const { return m_Assembly.size(); }

    // A cache of linked data, for materials that are linked alone: another one with the same key needn't be linked
    // again. The caller holds ProceduralMaterial::inputLock.
    bool SaveLinkedData(const std::string& prototype, std::span<const uint8_t> bytes);
    bool HasLinkedData(const std::string& prototype) const { return m_Linked.contains(prototype); }
    std::span<const uint8_t> GetLinkedData(const std::string& prototype) const; // empty when the cache has none

private:
    friend class SubstanceArchive;
    Bytes m_Assembly;
    std::map<std::string, Bytes> m_Linked;
};

/// A stored package of graphs, which compute the textures of procedural materials.
class SubstanceArchive : public NamedObject {
    ENGINE_CLASS(SubstanceArchive, NamedObject, 184)
public:
    const std::shared_ptr<SubstancePackage>& GetPackage() const { return m_Package; }
    void SetData(std::span<const uint8_t> assembly);

private:
    std::shared_ptr<SubstancePackage> m_Package = std::make_shared<SubstancePackage>();
};
