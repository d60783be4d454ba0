#include "Runtime/Particles/Rendering/BillboardBuilder.h"
#include "Runtime/Particles/ParticleStorage.h"
#include "Runtime/Particles/Rendering/ParticleRenderValues.h"
#include <numbers>

using namespace Simd;
using Mode = ParticleSystemRenderMode;
static constexpr float kQuarterTurn = std::numbers::pi_v<float> / 2;

static Float4 Widen(const Vector3f& vector) { return Float4{vector.x, vector.y, vector.z, 0}; }

BillboardBuilder::BillboardBuilder(const ParticleRenderSettings& settings, const BillboardView& view,
                                   const Matrix4x4f& particleToWorld, int tilesX, int tilesY)
    : m_Settings(settings),
      m_ParticleToCamera(view.worldToCamera * particleToWorld),
      m_StreakBias(view.worldToCamera.TransformVector(view.velocity) * settings.cameraVelocityScale),
      m_IsOrthographic(view.widthPerDepth == 0),
      m_SizeLimit(view.width * settings.maxParticleSize),
      m_SizeLimitPerDepth(view.widthPerDepth * settings.maxParticleSize),
      m_Tiles{float(tilesX), float(tilesY)},
      m_TileSize{1 / float(tilesX), 1 / float(tilesY)} {
    Vector3f a = {1, 0, 0}, b = {0, 1, 0}, front = {0, 0, 1};
    const Vector3f up = {0, 1, 0};
    if (settings.renderMode == Mode::HorizontalBillboard) {
        a = view.worldToCamera.TransformVector({-1, 0, 0});
        b = view.worldToCamera.TransformVector({0, 0, 1});
        front = view.worldToCamera.TransformVector(up);
    } else if (settings.renderMode == Mode::VerticalBillboard) {
        const Vector3f backward = view.worldToCamera.GetAxis(2); // the world's direction too if the camera is level
        a = view.worldToCamera.TransformVector(GetDirectionOr(Cross(up, backward)));
        b = view.worldToCamera.TransformVector(up);
        front = GetDirectionOr(Cross(b, a)); // towards the camera, as `a` points to the left
    }
    m_AxisA = Widen(a);
    m_AxisB = Widen(b);

    constexpr float kInverseDiagonal = 0.7071f; // the offsets of a plain billboard's corners have the length √2
    const float angle = settings.normalDirection * kQuarterTurn;
    const float bend = std::cos(angle) * (settings.renderMode == Mode::Billboard ? kInverseDiagonal : 1);
    m_FlatNormal = Widen(front) * std::sin(angle);
    m_BendA = m_AxisA * bend;
    m_BendB = m_AxisB * bend;
}

// ---- Corners, clockwise from the top left. A streak's head is its left.

struct BillboardBuilder::Quad {
    Float4 positions[4], normals[4];
};

template <Mode mode>
BillboardBuilder::Quad BillboardBuilder::MakeQuad(const ParticleStorage& particles, size_t i, float size) const {
    const float* columns = m_ParticleToCamera.m;
    const auto [x, y, z] = particles.position[i];
    const Float4 center = Load(columns) * x + Load(columns + 4) * y + Load(columns + 8) * z + Load(columns + 12);
    // A streak whose head has passed the camera still shows its tail, so the distance counts on both sides.
    const float limit = std::abs(m_SizeLimit + m_SizeLimitPerDepth * center[2]), half = 0.5f * std::min(limit, size);
    const Float4 flat = m_FlatNormal;

    if constexpr (mode == Mode::Stretched) {
        const Vector3f velocity = m_ParticleToCamera.TransformVector(particles.GetTotalVelocity(i)) - m_StreakBias;
        const Vector3f streak = GetStreakTail(velocity, size, m_Settings.velocityScale, m_Settings.lengthScale);
        const Vector3f ray = m_IsOrthographic ? Vector3f{0, 0, -1} : Vector3f{center[0], center[1], center[2]};
        const Vector3f across = Cross(streak, ray); // zero along the view ray
        const Vector3f side = GetDirectionOr({across.x, across.y, 0}, {1, 0, 0});
        const Float4 tail = center + Widen(streak), offset = Widen(side) * half;
        const Float4 bend = m_BendA * side.x + m_BendB * side.y;
        return {{center + offset, tail + offset, tail - offset, center - offset},
                {flat + bend, flat + bend, flat - bend, flat - bend}};
    } else {
        // The first corner lies at (u, v) on the two axes, and the second a quarter turn from it.
        constexpr bool facesCamera = mode == Mode::Billboard;
        const float angle = particles.rotation[i] + (facesCamera ? 0 : kQuarterTurn / 2);
        const float sine = std::sin(angle), cosine = std::cos(angle), turn = facesCamera ? 1 : -1;
        const float u = facesCamera ? sine - cosine : cosine, v = facesCamera ? sine + cosine : sine;
        const Float4 first = (m_AxisA * u + m_AxisB * v) * half, second = (m_AxisA * v - m_AxisB * u) * turn * half;
        const Float4 firstBend = m_BendA * u + m_BendB * v, secondBend = (m_BendA * v - m_BendB * u) * turn;
        return {{center + first, center + second, center - first, center - second},
                {flat + firstBend, flat + secondBend, flat - firstBend, flat - secondBend}};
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

template <Mode mode> [[gnu::flatten]] void BillboardBuilder::WriteInMode(const ParticleStorage& particles,
                                                                         const ParticleRenderValues& values,
                                                                         size_t first, size_t end,
                                                                         ParticleVertex* vertices) const {
    const auto writeAll = [&](auto getSheetCorners) {
        for (size_t i = first; i < end; ++i) {
            const Quad quad = MakeQuad<mode>(particles, i, values.sizes[i]);
            const SheetCorners sheet = getSheetCorners(i);
            const ColorRGBA32 color = values.colors[i];
            const auto write = [&](int corner, const Vector2f& offset) {
                // Each of the two wide stores spills one float, which the next field overwrites.
                auto* bytes = reinterpret_cast<std::byte*>(vertices);
                Store(bytes + offsetof(ParticleVertex, position), quad.positions[corner]);
                Store(bytes + offsetof(ParticleVertex, normal), quad.normals[corner]);
                vertices->color = color;
                vertices->uv = sheet.current + offset;
                vertices->tangent = {sheet.next.x + offset.x, sheet.next.y + offset.y, sheet.blend, 0};
                ++vertices;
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
