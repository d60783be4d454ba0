#pragma once

class DefaultResources;

/// Paints the backgrounds of the built-in skin, as "GameSkin/button.png" and so on, and "WarningSign.psd".
void AddSkinPictures(DefaultResources& resources);

// Sizes in pixels that the styles must agree with
constexpr int kSkinPictureSize = 16;
constexpr int kSkinTitleBarHeight = 17;
