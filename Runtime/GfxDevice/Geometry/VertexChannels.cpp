#include "Runtime/GfxDevice/Geometry/VertexChannels.h"
#include "Runtime/Core/Text/Compare.h"
#include <algorithm>
#include <iterator>

ShaderChannel ShaderChannelFromName(std::string_view name) {
    static constexpr const char* names[kShaderChannelCount] = {"VERTEX",   "NORMAL",    "COLOR",
                                                               "TEXCOORD", "TEXCOORD1", "TANGENT"};
    for (int channel = 0; channel < kShaderChannelCount; ++channel)
        if (StrICmp(names[channel], name) == 0) return ShaderChannel(channel);
    return kShaderChannelNone;
}

int GetPrimitiveCount(int indexCount, PrimitiveTopology topology) {
    switch (topology) {
    case kPrimitiveTriangles: return indexCount / 3;
    case kPrimitiveTriangleStrip: return std::max(indexCount - 2, 0);
    case kPrimitiveQuads: return indexCount / 4 * 2;
    case kPrimitiveLines: return indexCount / 2;
    case kPrimitiveLineStrip: return std::max(indexCount - 1, 0);
    case kPrimitivePoints: return indexCount;
    }
    return 0;
}

void WriteSuccessiveQuads(uint16_t* index) {
    for (int first = 0; first < kMaxQuadsPerDraw * 4; first += 4)
        for (int corner : {1, 2, 0, 2, 3, 0}) *index++ = uint16_t(first + corner);
}

uint16_t* QuadsToTriangleIndices(uint16_t* out, size_t outBytes, const uint16_t* quad, int quadCount) {
    size_t count = std::min(outBytes / 12, size_t(std::max(quadCount, 0)));
    for (size_t i = 0; i < count; ++i, quad += 4, out += 6) {
        const uint16_t corners[] = {quad[0], quad[1], quad[2], quad[0], quad[2], quad[3]};
        std::copy(std::begin(corners), std::end(corners), out);
    }
    return out;
}
