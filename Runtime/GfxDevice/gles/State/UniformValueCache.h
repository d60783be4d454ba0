#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Vector4.h"

class GpuProgramParameters;
struct DeviceStateGLES;

/// What the vectors of one linked program were last set to, by location: setting the same again costs no call. The
/// program has to be current. Locations below 0 are ignored.
class UniformValueCache {
public:
    /// Two more locations may be set besides those of the parameters; -1 for none.
    void Create(const GpuProgramParameters& parameters, int extraLocationA = -1, int extraLocationB = -1);
    void Destroy() { m_Entries = {}; }
    size_t GetCount() const { return m_Entries.size(); }

    void Set1(bool isInteger, int location, const Vector4f& value);
    void Set2(bool isInteger, int location, const Vector4f& value);
    void Set3(bool isInteger, int location, const Vector4f& value);
    void Set4(bool isInteger, int location, const Vector4f& value);
    void Set(int componentCount, bool isInteger, int location, const Vector4f& value);

private:
    struct Entry {
        uint32_t bits[4] = {~0u, ~0u, ~0u, ~0u}; // nothing that anybody sets
    };
    bool Remember(int location, const Vector4f& value, int componentCount);

    Vector<Entry, MemLabel::GfxDevice> m_Entries;
};

/// Makes a program current, unless it is.
void UseProgramCached(DeviceStateGLES& state, uint32_t program);
