#pragma once
#include <cstdint>

/// How an outline follows the alpha of an image.
struct OutlineSettings {
    static constexpr uint32_t kKeepHoles = 1;
    static constexpr float kAutomaticDetail = -1;
    static constexpr uint32_t kMinExtrude = 1, kMaxExtrude = 32;

    uint32_t alphaTolerance = 0; // a pixel with more alpha than this is solid
    uint32_t holeFlags = kKeepHoles;
    uint32_t extrude = 0; // pixels by which the solid area is dilated; clamped to the range above
    /// The fraction of the traced vertices to keep. Below 0 it follows from the area, and small holes are filled.
    float detail = kAutomaticDetail;
};
