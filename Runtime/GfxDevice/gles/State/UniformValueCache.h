#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Vector4.h"

class GpuProgramParameters;
struct DeviceStateGLES;

/// Sets the vector uniforms of one linked program, and skips calls that would set the same value again. The program has
/// to be current. Locations below 0 are ignored.
class UniformValueCache {
public:
    /// Two locations may be set besides those of the parameters; -1 means none.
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
        uint32_t bits[4] = {~0u, ~0u, ~0u, ~0u}; // NaNs, from which the first value differs
    };
    bool Remember(int location, const Vector4f& value, int componentCount);

    Vector<Entry, MemLabel::GfxDevice> m_Entries;
};

/// Makes a program current unless it already is.
void UseProgramCached(DeviceStateGLES& state, uint32_t program);
