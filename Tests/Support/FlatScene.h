#pragma once
#include "Packer/Authoring.h"

/// An orthographic camera on black, for which a unit is a pixel and the origin the screen's bottom left corner.
inline void AddPixelCamera(const Script::Ref<UlmarEngine::Transform>& scene, float width, float height) {
    constexpr int kSolidColor = 2;
    AddComponent(Place(scene, "Eye", {width / 2, height / 2, -10}), "Camera",
                 {{"orthographic", true},
                  {"orthographic size", height / 2},
                  {"m_ClearFlags", kSolidColor},
                  {"m_BackGroundColor", UlmarEngine::Color(0, 0, 0, 1)}});
}
