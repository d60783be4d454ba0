#pragma once
#include "ScriptApi/Physics/Collider2D.h"

namespace UlmarEngine {

class BoxCollider2D : public Collider2D {
public:
    static void Describe(Description<BoxCollider2D>& type);
    void SetCenter(const Vector2& center); ///< centre and size are in local space
    void SetSize(const Vector2& size);
};

} // namespace UlmarEngine
