#pragma once
struct GraphicsCaps;
namespace Mtl {
class Device;
}

void InitMetalDeviceCaps(GraphicsCaps& caps, const Mtl::Device& device);
