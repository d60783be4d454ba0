#pragma once
#include <cstdint>
#include <span>

// Draws sprite renderers with the current pass, through the device's dynamic vertex buffer. Renderers without a sprite
// are skipped, and nothing is drawn if the device has no memory for the vertices.

class SpriteRenderer;
class VertexChannelBindings;
struct BatchInstance;

/// The vertex channels that are written for a pass that reads `requiredChannels`.
uint32_t GetSpriteVertexChannels(uint32_t requiredChannels);

/// Draws one sprite with the current world matrix.
void DrawSprite(const SpriteRenderer& renderer, const VertexChannelBindings& channels);

/// Draws renderers with equal property blocks, in order, in as few dynamic batches as their sizes allow.
void DrawSpriteInstances(std::span<const BatchInstance> instances, const VertexChannelBindings& channels);
