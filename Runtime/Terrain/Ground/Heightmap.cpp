#include "Runtime/Terrain/Ground/Heightmap.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Terrain/Ground/HeightmapRenderer.h"
#include "Runtime/Terrain/TerrainData.h"
#include <algorithm>
#include <cassert>

void Heightmap::SetHeights(int levels, const Vector3f& scale, std::span<const int16_t> heights) {
    m_Levels = levels;
    m_Width = m_Height = GetSamplesPerSide(levels);
    assert(levels <= kMaxLevels && heights.size() == size_t(m_Width * m_Height));
    m_Scale = scale;
    m_Heights.assign(heights.begin(), heights.end());
    m_PrecomputedError.assign(size_t(GetPatchCount()), kStaleError);
    m_MinMaxPatchHeights.assign(2 * m_PrecomputedError.size(), 0);
}

const char* Heightmap::FindFault() const {
    if (m_Levels < 0 || m_Levels > kMaxLevels || m_Width != GetSamplesPerSide(m_Levels) || m_Height != m_Width)
        return "the height map's size does not fit its levels";
    const size_t patchCount = size_t(GetPatchCount());
    if (m_Heights.size() != size_t(m_Width * m_Height) || m_PrecomputedError.size() != patchCount ||
        m_MinMaxPatchHeights.size() != 2 * patchCount)
        return "the height map's arrays do not fit its size";
    for (int axis = 0; axis < 3; ++axis)
        if (!(m_Scale[axis] > 0) || !std::isfinite(TerrainSize()[axis])) return "the height map has no usable scale";
    if (!std::ranges::all_of(m_MinMaxPatchHeights, [](float height) { return std::isfinite(height); }))
        return "the height map's patches have no bounds";
    return nullptr;
}

void Heightmap::CheckConsistency() {
    const bool isBlank = IsEmpty() && m_Width == 0 && m_Height == 0;
    const char* fault = FindFault();
    if (!fault) return;
    if (!isBlank) m_Owner.ReportDamage(fault);
    m_Heights.clear();
    m_PrecomputedError.clear();
    m_MinMaxPatchHeights.clear();
    m_Width = m_Height = m_Levels = 0;
    m_Scale = {1, 1, 1};
}

Vector3f Heightmap::TerrainSize() const {
    if (IsEmpty()) return m_Scale;
    return {m_Scale.x * float(m_Width - 1), m_Scale.y, m_Scale.z * float(m_Height - 1)};
}

// ---- Heights and normals

namespace {
/// Converts a normalised coordinate to a sample's index and the fraction of the way to the next.
struct GridCoordinate {
    int sample;
    float fraction;

    GridCoordinate(float normalised, int sampleCount) {
        const float position = normalised * float(sampleCount - 1);
        sample = std::clamp(FloatToInt(position), -sampleCount, 2 * sampleCount); // so that index + 1 can't overflow
        fraction = position - std::trunc(position);
    }
};

Vector3f SobelNormal(int x, int y, const Vector3f& scale, auto height) {
    const auto column = [&](int at) { return height(at, y - 1) + 2 * height(at, y) + height(at, y + 1); };
    const auto row = [&](int at) { return height(x - 1, at) + 2 * height(x, at) + height(x + 1, at); };
    constexpr float kKernelWeight = 8; // the filter's response to a slope of 1
    const float alongX = (column(x + 1) - column(x - 1)) / scale.x;
    const float alongZ = (row(y + 1) - row(y - 1)) / scale.z;
    return Normalize(Vector3f{-alongX, kKernelWeight, -alongZ});
}
} // namespace

float Heightmap::HeightAt(int x, int y) const {
    if (IsEmpty()) return 0;
    return SampleHeight(std::clamp(x, 0, m_Width - 1), std::clamp(y, 0, m_Height - 1));
}

float Heightmap::InterpolatedHeightAt(float u, float v) const {
    const auto [x, tx] = GridCoordinate(u, m_Width);
    const auto [y, ty] = GridCoordinate(v, m_Height);
    const float first = HeightAt(x, y), opposite = HeightAt(x + 1, y + 1);
    if (tx > ty) {
        const float alongX = HeightAt(x + 1, y);
        return first + tx * (alongX - first) + ty * (opposite - alongX);
    }
    const float alongY = HeightAt(x, y + 1);
    return first + tx * (opposite - alongY) + ty * (alongY - first);
}

Vector3f Heightmap::NormalAt(int x, int y) const {
    return SobelNormal(x, y, m_Scale, [this](int a, int b) { return HeightAt(a, b); });
}

Vector3f Heightmap::InterpolatedNormalAt(float u, float v) const {
    const auto [x, tx] = GridCoordinate(u, m_Width);
    const auto [y, ty] = GridCoordinate(v, m_Height);
    const Vector3f blend =
        Lerp(Lerp(NormalAt(x, y), NormalAt(x + 1, y), tx), Lerp(NormalAt(x, y + 1), NormalAt(x + 1, y + 1), tx), ty);
    return SqrMagnitude(blend) != 0 ? Normalize(blend) : blend;
}

// Measures in world units, as the neighbour's samples may lie at other distances.
float Heightmap::HeightAcrossNeighbours(int x, int y, const HeightmapRenderer& renderer) const {
    const Heightmap* map = this;
    const HeightmapRenderer* current = &renderer;
    const auto crossTo = [&](PatchEdge edge) {
        const HeightmapRenderer* neighbour = current->GetNeighbour(edge);
        const Heightmap* other = neighbour ? neighbour->GetHeightmap() : nullptr;
        if (!other) return false;
        map = other;
        current = neighbour;
        return true;
    };
    Vector3f place = {float(x) * m_Scale.x, 0, float(y) * m_Scale.z}; // from the corner of `map`
    if (x < 0 && crossTo(kLeftEdge)) place.x += map->TerrainSize().x;
    if (x >= m_Width && crossTo(kRightEdge)) place.x -= TerrainSize().x;
    if (y < 0 && crossTo(kBottomEdge)) place.z += map->TerrainSize().z;
    if (y >= m_Height && crossTo(kTopEdge)) place.z -= TerrainSize().z;
    const Vector3f size = map->TerrainSize();
    return map->InterpolatedHeightAt(std::clamp(place.x / size.x, 0.f, 1.f), std::clamp(place.z / size.z, 0.f, 1.f));
}

Vector3f Heightmap::NormalAcrossNeighbours(int x, int y, const HeightmapRenderer& renderer) const {
    if (x > 0 && y > 0 && x < m_Width - 1 && y < m_Height - 1)
        return SobelNormal(x, y, m_Scale, [this](int a, int b) { return SampleHeight(a, b); });
    return SobelNormal(x, y, m_Scale, [&](int a, int b) { return HeightAcrossNeighbours(a, b, renderer); });
}
