#include "Runtime/Particles/Rendering/BillboardBuilder.h"
#include "Runtime/Particles/ParticleStorage.h"
#include "Runtime/Particles/Rendering/ParticleRenderValues.h"
#include <numbers>

using Mode = ParticleSystemRenderMode;
static constexpr float kQuarterTurn = std::numbers::pi_v<float> / 2;

BillboardBuilder::BillboardBuilder(const ParticleRenderSettings& settings, const BillboardView& view,
                                   const Matrix4x4f& particleToWorld, int tilesX, int tilesY)
    : m_Settings(settings),
      m_ParticleToCamera(view.worldToCamera * particleToWorld),
      m_StreakBias(view.worldToCamera.TransformVector(view.velocity) * settings.cameraVelocityScale),
      m_SizeLimit(view.width * settings.maxParticleSize),
      m_SizeLimitPerDepth(view.widthPerDepth * settings.maxParticleSize),
      m_Tiles{float(tilesX), float(tilesY)},
      m_TileSize{1 / float(tilesX), 1 / float(tilesY)} {
    Matrix4x4f cameraToWorld;
    Matrix4x4f::InvertAffine(view.worldToCamera, cameraToWorld);
    const Vector3f up = {0, 1, 0};
    if (settings.renderMode == Mode::HorizontalBillboard) {
        m_AxisA = view.worldToCamera.TransformVector({-1, 0, 0});
        m_AxisB = view.worldToCamera.TransformVector({0, 0, 1});
    } else if (settings.renderMode == Mode::VerticalBillboard) {
        const Vector3f forward = -cameraToWorld.GetAxis(2); // the camera looks down its negative z axis
        m_AxisA = view.worldToCamera.TransformVector(GetDirectionOr(Cross(up, forward)));
        m_AxisB = view.worldToCamera.TransformVector(up);
    }

    constexpr float kInverseDiagonal = 0.7071f; // the offsets of a plain billboard's corners have the length √2
    const float angle = settings.normalDirection * kQuarterTurn;
    const float bend = std::cos(angle) * (settings.renderMode == Mode::Billboard ? kInverseDiagonal : 1);
    m_FlatNormal = cameraToWorld.TransformVector(GetDirectionOr(Cross(m_AxisA, m_AxisB))) * std::sin(angle);
    m_BendA = cameraToWorld.TransformVector(m_AxisA) * bend;
    m_BendB = cameraToWorld.TransformVector(m_AxisB) * bend;
}

// ---- Corners, clockwise from the top left. A streak's head is its left.

struct BillboardBuilder::Quad {
    Vector3f positions[4], normals[4];
};

template <Mode mode>
[[gnu::always_inline]] inline BillboardBuilder::Quad BillboardBuilder::MakeQuad(const ParticleStorage& particles,
                                                                                size_t i, float size) const {
    const Vector3f center = m_ParticleToCamera.TransformPoint(particles.position[i]);
    const float half = 0.5f * std::min(m_SizeLimit + m_SizeLimitPerDepth * center.z, size);
    const auto bendAlong = [&](const Vector2f& offset) { return m_BendA * offset.x + m_BendB * offset.y; };
    const Vector3f flat = m_FlatNormal;

    if constexpr (mode == Mode::Stretched) {
        const Vector3f velocity = m_ParticleToCamera.TransformVector(particles.GetTotalVelocity(i)) - m_StreakBias;
        const Vector3f streak = GetStreakTail(velocity, size, m_Settings.velocityScale, m_Settings.lengthScale);
        const Vector3f across = Cross(streak, center); // of the view ray and the streak, so nothing when they are one
        const Vector3f side = GetDirectionOr({across.x, across.y, 0}, {1, 0, 0});
        const Vector3f tail = center + streak, offset = side * half, bend = bendAlong({side.x, side.y});
        return {{center + offset, tail + offset, tail - offset, center - offset},
                {flat + bend, flat + bend, flat - bend, flat - bend}};
    } else {
        const float angle = particles.rotation[i] + (mode == Mode::Billboard ? 0 : kQuarterTurn / 2);
        const float sine = std::sin(angle), cosine = std::cos(angle);
        const Vector2f first = mode == Mode::Billboard ? Vector2f{sine - cosine, sine + cosine} : Vector2f{cosine, sine};
        const Vector2f second = mode == Mode::Billboard ? Vector2f{first.y, -first.x} : Vector2f{-sine, cosine};
        const auto reach = [&](const Vector2f& offset) {
            if constexpr (mode == Mode::Billboard) return Vector3f{offset.x * half, offset.y * half, 0};
            return (m_AxisA * offset.x + m_AxisB * offset.y) * half;
        };
        const Vector3f a = reach(first), b = reach(second), bendA = bendAlong(first), bendB = bendAlong(second);
        return {{center + a, center + b, center - a, center - b}, {flat + bendA, flat + bendB, flat - bendA, flat - bendB}};
    }
}

// ---- Texture coordinates

struct BillboardBuilder::SheetCorners {
    Vector2f current = {0, 1}, next = {0, 1}; // top left
    Vector2f size = {1, 1};
    float blend = 0;
};

BillboardBuilder::SheetCorners BillboardBuilder::GetSheetCorners(float frameValue) const {
    const float place = m_Tiles.x * m_Tiles.y * frameValue;
    const auto frame = FloatToInt<uint32_t>(place), columns = FloatToInt<uint32_t>(m_Tiles.x);
    const auto getCorner = [&](uint32_t index) {
        return Vector2f{float(index % columns) * m_TileSize.x, 1 - float(index / columns) * m_TileSize.y};
    };
    return {getCorner(frame), getCorner(frame + 1), m_TileSize, place - float(frame)};
}

// ---- Vertices

template <Mode mode>
void BillboardBuilder::WriteInMode(const ParticleStorage& particles, const ParticleRenderValues& values, size_t first,
                                   size_t end, ParticleVertex* __restrict vertices) const {
    const auto writeAll = [&](auto getSheetCorners) {
        for (size_t i = first; i < end; ++i) {
            const Quad quad = MakeQuad<mode>(particles, i, values.sizes[i]);
            const SheetCorners sheet = getSheetCorners(i);
            const ColorRGBA32 color = values.colors[i];
            const auto write = [&](int corner, const Vector2f& offset) {
                const Vector2f next = sheet.next + offset;
                *vertices++ = {quad.positions[corner], quad.normals[corner], color, sheet.current + offset,
                               {next.x, next.y, sheet.blend, 0}};
            };
            write(0, {0, 0});
            write(1, {sheet.size.x, 0});
            write(2, {sheet.size.x, -sheet.size.y});
            write(3, {0, -sheet.size.y});
        }
    };
    if (values.frames.empty())
        writeAll([](size_t) { return SheetCorners(); });
    else
        writeAll([&](size_t i) { return GetSheetCorners(values.frames[i]); });
}

void BillboardBuilder::Write(const ParticleStorage& particles, const ParticleRenderValues& values, size_t first,
                             size_t end, ParticleVertex* vertices) const {
    switch (m_Settings.renderMode) {
    case Mode::Stretched: return WriteInMode<Mode::Stretched>(particles, values, first, end, vertices);
    case Mode::HorizontalBillboard: // the two differ only in their axes
    case Mode::VerticalBillboard: return WriteInMode<Mode::VerticalBillboard>(particles, values, first, end, vertices);
    default: return WriteInMode<Mode::Billboard>(particles, values, first, end, vertices);
    }
}
