#pragma once
#include "Runtime/Meshes/ChannelIterator.h"
#include "Runtime/Meshes/VertexLayout.h"

/// Copies count elements of one channel, component by component where the formats differ. Components that the source
/// lacks become 0. Bytes hold the range -1 to 1.
void ConvertChannel(size_t count, ChannelIterator<const uint8_t> source, ChannelFormat sourceFormat,
                    ChannelIterator<uint8_t> destination, ChannelFormat destinationFormat);
