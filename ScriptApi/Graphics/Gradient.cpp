/*
 * Ties an engine gradient to the lifetime of its script object: the constructor obtains it, the
 * destructor releases it, and copying is deleted, so no two objects release one pointer.
 */
#include "ScriptApi/Graphics/Gradient.h"

namespace UlmarEngine {
namespace {
Native<void*()> initGradient{"UlmarEngine.Gradient::Init"};
Native<void(void* gradient)> cleanup{"UlmarEngine.Gradient::Cleanup"};
} // namespace

void Gradient::Describe(Description<Gradient>& type) {
    type.Class<ScriptObject>("UlmarEngine.Gradient");
    type.Field("m_Ptr", &Gradient::m_Ptr);
}
Gradient::Gradient() : m_Ptr(initGradient()) {}
Gradient::~Gradient() { cleanup(m_Ptr); }

} // namespace UlmarEngine
