#pragma once
#include <cstdint>
#include <string>

// A texture combiner (Runtime/GfxDevice/FixedFunction/TextureCombiner.h) as GLSL.

enum CombinerChannel : int { kCombineAll, kCombineColor, kCombineAlpha };

/// Adds the line that sets "color", or a part of it.
void WriteTextureCombiner(std::string& text, int stage, uint32_t combiner, int channel);
void WriteCombinerOperand(std::string& text, int stage, int channel, int modifier, int source);
