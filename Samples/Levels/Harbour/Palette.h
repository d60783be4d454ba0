/*
 * Names the colours that the harbour's pieces and the island share; `inline` lets many source
 * files include them without duplicate definitions.
 */
#pragma once
#include "Samples/Workshop/Workshop.h"

/// The harbour's colours.
namespace Palette {
// The lighthouse tells its bands apart by comparing with kChalk.
inline const Color kChalk = Rgb(0xF7F0E1), kSand = Rgb(0xDFCBA6), kStone = Rgb(0x9C9088), kSlate = Rgb(0x46506A);
inline const Color kRed = Rgb(0xD8483A), kOchre = Rgb(0xF0B545), kCoral = Rgb(0xEE8F6B), kTile = Rgb(0xA5503C);
inline const Color kTeal = Rgb(0x3F9C9A), kBlue = Rgb(0x4878B0), kNavy = Rgb(0x24344F), kSea = Rgb(0x0E7F96);
inline const Color kGrass = Rgb(0x8DB05A), kPine = Rgb(0x37704F), kWood = Rgb(0xC08F5C), kTar = Rgb(0x5A4034);
inline const Color kLamplight = Rgb(0xFFC46B), kWindowLight = Rgb(0xFFDD92);
} // namespace Palette
