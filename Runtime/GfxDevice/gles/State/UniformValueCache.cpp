#include "Runtime/GfxDevice/gles/State/UniformValueCache.h"
#include "Runtime/GfxDevice/Programs/GpuProgramParameters.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"
#include "Runtime/Math/FloatToInt.h"
#include <algorithm>
#include <cassert>
#include <cstring>

void UniformValueCache::Create(const GpuProgramParameters& parameters, int extraLocationA, int extraLocationB) {
    int last = std::max({parameters.GetBuiltinBindings().scale.location, extraLocationA, extraLocationB});
    for (const auto& value : parameters.GetValueParams())
        if (value.rows == 1) last = std::max(last, value.location);
    m_Entries.assign(size_t(last + 1), {});
}

bool UniformValueCache::Remember(int location, const Vector4f& value, int componentCount) {
    if (location < 0) return false;
    assert(size_t(location) < m_Entries.size());
    size_t size = sizeof(float) * size_t(componentCount);
    if (!memcmp(m_Entries[size_t(location)].bits, &value, size)) return false;
    memcpy(m_Entries[size_t(location)].bits, &value, size);
    return true;
}

template <class SetFloats, class SetIntegers>
static void Send(bool isInteger, int location, const Vector4f& value, SetFloats setFloats, SetIntegers setIntegers) {
    if (!isInteger) return setFloats(location, 1, &value.x);
    const int integers[] = {FloatToInt(value.x), FloatToInt(value.y), FloatToInt(value.z), FloatToInt(value.w)};
    setIntegers(location, 1, integers);
}

void UniformValueCache::Set1(bool isInteger, int location, const Vector4f& value) {
    if (Remember(location, value, 1)) Send(isInteger, location, value, gl.Uniform1fv, gl.Uniform1iv);
}
void UniformValueCache::Set2(bool isInteger, int location, const Vector4f& value) {
    if (Remember(location, value, 2)) Send(isInteger, location, value, gl.Uniform2fv, gl.Uniform2iv);
}
void UniformValueCache::Set3(bool isInteger, int location, const Vector4f& value) {
    if (Remember(location, value, 3)) Send(isInteger, location, value, gl.Uniform3fv, gl.Uniform3iv);
}
void UniformValueCache::Set4(bool isInteger, int location, const Vector4f& value) {
    if (Remember(location, value, 4)) Send(isInteger, location, value, gl.Uniform4fv, gl.Uniform4iv);
}
void UniformValueCache::Set(int componentCount, bool isInteger, int location, const Vector4f& value) {
    switch (componentCount) {
    case 1: return Set1(isInteger, location, value);
    case 2: return Set2(isInteger, location, value);
    case 3: return Set3(isInteger, location, value);
    case 4: return Set4(isInteger, location, value);
    }
}

void UseProgramCached(DeviceStateGLES& state, uint32_t program) {
    if (state.known.program == int(program)) return;
    gl.UseProgram(program);
    state.known.program = int(program);
}
