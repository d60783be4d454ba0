#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

struct Vector2 {
    float x = 0, y = 0;

    float& operator[](int index) { return index == 0 ? x : index == 1 ? y : *Outside(); }
    float operator[](int index) const { return const_cast<Vector2&>(*this)[index]; }
    static void Describe(Description<Vector2>& type);

private:
    [[noreturn]] static float* Outside() { throw IndexOutOfRangeException("Invalid Vector2 index!"); }
};

} // namespace UlmarEngine
