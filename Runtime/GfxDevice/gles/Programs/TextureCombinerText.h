#pragma once
#include <cstdint>
#include <string>

// How a texture stage mixes its texture with what came before, as GLSL. A combiner is one word:
//     bits 0-1, 2-7      operand 2: source and modifier
//     bits 8-15          operation; when bit 15 is set instead operand 3: source (8-9), modifier (10-12), and the
//                        operation on all three (13-14)
//     bits 16-17, 18-23  operand 1: source and modifier
//     bits 24-31         scale: 1, 2 or 4

enum CombinerChannel : int { kCombineAll, kCombineColor, kCombineAlpha };

/// Adds the line that sets "color", or a part of it.
void WriteTextureCombiner(std::string& text, int stage, uint32_t combiner, int channel);
void WriteCombinerOperand(std::string& text, int stage, int channel, int modifier, int source);
