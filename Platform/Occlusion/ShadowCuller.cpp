#include "Platform/Occlusion/ShadowCuller.h"
#include <cmath>

namespace Occlusion {

static Point Cross(const Point& a, const Point& b) {
    return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}

ShadowCuller::ShadowCuller(const Point& lightDirection, std::span<const Box> receivers) : m_Direction(lightDirection) {
    const bool isSteep = std::abs(lightDirection[1]) > std::abs(lightDirection[0]) + std::abs(lightDirection[2]);
    m_Sides[0] = Cross(lightDirection, isSteep ? Point{1, 0, 0} : Point{0, 1, 0});
    m_Sides[1] = Cross(lightDirection, m_Sides[0]);
    for (int side = 0; side < 2; ++side) {
        m_Min[side] = INFINITY;
        m_Max[side] = -INFINITY;
        for (const Box& receiver : receivers) {
            m_Min[side] = std::min(m_Min[side], receiver.GetMinAlong(m_Sides[side]));
            m_Max[side] = std::max(m_Max[side], receiver.GetMaxAlong(m_Sides[side]));
        }
    }

    for (auto& row : m_FarthestReceiver) std::ranges::fill(row, -INFINITY);
    for (const Box& receiver : receivers) {
        const float depth = receiver.GetMaxAlong(m_Direction);
        const TexelRange rows = GetTexels(receiver, 0), columns = GetTexels(receiver, 1);
        for (int row = rows.first; row <= rows.last; ++row)
            for (int column = columns.first; column <= columns.last; ++column)
                m_FarthestReceiver[row][column] = std::max(m_FarthestReceiver[row][column], depth);
    }
}

ShadowCuller::TexelRange ShadowCuller::GetTexels(const Box& box, int side) const {
    const float min = box.GetMinAlong(m_Sides[side]), max = box.GetMaxAlong(m_Sides[side]);
    if (max < m_Min[side] || min > m_Max[side]) return {0, -1};
    auto toTexel = [&](float value, int ifUndefined) {
        const float texel = (value - m_Min[side]) / (m_Max[side] - m_Min[side]) * kResolution;
        return std::isnan(texel) ? ifUndefined : int(std::clamp(texel, 0.f, kResolution - 1.f));
    };
    return {toTexel(min, 0), toTexel(max, kResolution - 1)};
}

bool ShadowCuller::CanShadowReceivers(const Box& caster) const {
    const float depth = caster.GetMinAlong(m_Direction);
    const TexelRange rows = GetTexels(caster, 0), columns = GetTexels(caster, 1);
    for (int row = rows.first; row <= rows.last; ++row)
        for (int column = columns.first; column <= columns.last; ++column)
            if (!(depth > m_FarthestReceiver[row][column])) return true;
    return false;
}

} // namespace Occlusion
