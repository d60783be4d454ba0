#pragma once
#include "ScriptApi/Math/Color.h"

namespace UlmarEngine {

struct GradientColorKey {
    Color color;
    float time = 0; ///< from 0 to 1
};
struct GradientAlphaKey {
    float alpha = 0;
    float time = 0;
};

/// A colour gradient, held by the engine. Fields of this type are stored with their script.
class Gradient : public ScriptObject {
public:
    static void Describe(Description<Gradient>& type);
    Gradient();
    Gradient(const Gradient&) = delete;
    ~Gradient() override;

private:
    void* m_Ptr; ///< the engine object behind this one
};

} // namespace UlmarEngine
