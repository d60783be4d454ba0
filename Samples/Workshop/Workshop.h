#pragma once
#include "Packer/Authoring.h"

// The workshop holds what several of the sample's levels are made with. Lengths are in metres and angles in degrees;
// places are relative to the parent. Levels read as scripts do, so no engine class is visible in these headers: what
// scripts can't make is in EngineSide/.

using namespace UlmarEngine;

template <class T> Ref<T> AddScript(const Ref<Transform>& to) { return to->gameObject()->AddComponent<T>(); }

/// A colour as painters' tools write it: Rgb(0xFF8000) is orange.
inline Color Rgb(uint32_t hex, float alpha = 1) {
    return {float(hex >> 16 & 0xFF) / 255, float(hex >> 8 & 0xFF) / 255, float(hex & 0xFF) / 255, alpha};
}
