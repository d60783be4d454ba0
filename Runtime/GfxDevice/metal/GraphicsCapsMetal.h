#pragma once
struct GraphicsCaps;
namespace Mtl {
class Device;
}

/// Resets the capabilities to those of a Metal device. Call it before creating the engine's device.
void InitMetalDeviceCaps(GraphicsCaps& caps, const Mtl::Device& device);
