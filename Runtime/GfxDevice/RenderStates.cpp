#include "Runtime/GfxDevice/RenderStates.h"

static std::strong_ordering Compare(float a, float b) {
    return std::strong_order(a + 0.f, b + 0.f); // adding 0 makes -0 equal to 0
}

std::strong_ordering GfxRasterState::operator<=>(const GfxRasterState& other) const {
    if (auto order = cullMode <=> other.cullMode; order != 0) return order;
    if (auto order = Compare(depthBias, other.depthBias); order != 0) return order;
    return Compare(slopeScaledDepthBias, other.slopeScaledDepthBias);
}
