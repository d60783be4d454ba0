#pragma once

// Choices of a quality level. Files hold these numbers.

enum ShadowType : int { kShadowNone, kShadowHard, kShadowSoft };

enum ShadowResolution : int {
    kLowShadowResolution,
    kMediumShadowResolution,
    kHighShadowResolution,
    kVeryHighShadowResolution
};

enum ShadowProjection : int {
    kShadowCloseFit, // uses the shadow map's resolution best, but edges shimmer as the camera moves
    kShadowStableFit
};

enum AnisotropicFiltering : int {
    kAnisoDisabled,
    kAnisoAsSet, // each texture decides
    kAnisoForced // at least a medium level for every texture
};
