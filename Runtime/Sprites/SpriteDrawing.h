#pragma once
#include <cstdint>
#include <span>

// How sprite renderers reach the device's dynamic vertex buffer. The pass is set; a renderer without a sprite, and a
// chunk that the device refuses, draw nothing.

class SpriteRenderer;
class VertexChannelBindings;
struct BatchInstance;

/// The channels that sprite vertices are written with, for a pass that reads these.
uint32_t GetSpriteVertexChannels(uint32_t requiredChannels);

/// With the world matrix that is set.
void DrawSprite(const SpriteRenderer& renderer, const VertexChannelBindings& channels);

/// Sprite renderers with equal property blocks, in order, in as few dynamic batches as their sizes allow.
void DrawSpriteInstances(std::span<const BatchInstance> instances, const VertexChannelBindings& channels);
