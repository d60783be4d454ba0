#include "Runtime/Meshes/Strips/TriangleStrips.h"
#include "Runtime/Meshes/Strips/TriangleStripper.h"

template <class Visit> static void ForEachTriangle(std::span<const uint16_t> strip, Visit visit) {
    for (size_t i = 0; i + 2 < strip.size(); ++i) {
        const uint16_t a = strip[i + i % 2], b = strip[i + 1 - i % 2], c = strip[i + 2];
        if (a != b && a != c && b != c) visit(a, b, c);
    }
}

template <class Index> static void WriteTriangles(std::span<const uint16_t> strip, Index* out) {
    ForEachTriangle(strip, [&](uint16_t a, uint16_t b, uint16_t c) {
        *out++ = a;
        *out++ = b;
        *out++ = c;
    });
}

size_t CountTrianglesInStrip(std::span<const uint16_t> strip) {
    size_t count = 0;
    ForEachTriangle(strip, [&](uint16_t, uint16_t, uint16_t) { ++count; });
    return count;
}

void ConvertStripToTriangles(std::span<const uint16_t> strip, uint16_t* out) { WriteTriangles(strip, out); }
void ConvertStripToTriangles32(std::span<const uint16_t> strip, uint32_t* out) { WriteTriangles(strip, out); }

void AppendStripAsTriangles(std::span<const uint16_t> strip, Vector<uint32_t, MemLabel::Geometry>& out) {
    const size_t end = out.size();
    out.resize(end + 3 * CountTrianglesInStrip(strip));
    ConvertStripToTriangles32(strip, out.data() + end);
}

bool Stripify(std::span<const uint32_t> triangles, Vector<uint32_t, MemLabel::Geometry>& strip) {
    strip.clear();
    TriangleStripper stripper;
    if (!stripper.Init(triangles)) return false;
    strip = stripper.Compute();
    strip.shrink_to_fit();
    return true;
}
