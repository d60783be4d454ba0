/*
 * Draws a small harbour scene into a canvas and hands that canvas back as a texture. The
 * constructor builds the fixed shapes once; the exhibits in the level supply only the places and
 * kinds of what floats or stands there. Each Draw sets camera and sun, then paints sky and sea,
 * then the solid exhibits, and last the lamps, which blend over the rest. Brush and device carry
 * state from one step to the next, fog above all, so the order matters.
 */
#include "Samples/Gallery/HarbourView.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Samples/Gallery/Exhibit.h"
#include "Samples/Gallery/GalleryTextures.h"
#include "Samples/Gallery/Paintings.h"

static constexpr Vector3f kEye(0.5f, 3.6f, -9), kTarget(2.8f, 3.5f, 5);

HarbourView::HarbourView() : m_Canvas(CreateCanvas(768, 512)), m_Waves(CreateTexture(128, PaintWaves)) {
    constexpr float kFar = 70; // the painted horizon lies at the height of the eye
    // The sheet starts at 3.6 - 0.36 * 52 = -15.12, which puts 0.36 of its height exactly at the
    // eye's 3.6. That share must stay equal to kHorizon in Paintings.cpp, or the painted horizon
    // leaves the edge of the sea.
    m_Backdrop.AddSheet({-38, kEye.y - 0.36f * 52, kFar}, {104, 0, 0}, {0, 52, 0});
    m_Sea.AddSheet({-50, 0, -9}, {130, 0, 0}, {0, 0, kFar + 9}, 24, 24, {18, 20});

    const Vector3f bow(1.5f, 0.62f, 0), keel(1, -0.1f, 0), stern[2] = {{-1.2f, 0.45f, -0.42f}, {-1.2f, 0.45f, 0.42f}};
    for (const Vector3f& side : stern) {
        const Vector3f below(-1, -0.1f, side.z * 0.5f), middle(0.3f, 0.46f, side.z * 1.25f);
        m_Hull.AddQuad({below, side, middle, keel}, {0, 0, side.z});
        // The bow is given twice, which closes this quad to a triangle. The sign of side.z mirrors
        // both the points and the lit side, so one loop makes the two halves of the hull.
        m_Hull.AddQuad({keel, middle, bow, bow}, {0, 0, side.z});
    }
    m_Hull.AddQuad({stern[0], stern[1], {-1, -0.1f, 0.2f}, {-1, -0.1f, -0.2f}}, {-1, 0, 0});
    m_Sails.AddQuad({{0.15f, 0.75f, 0}, {0.15f, 3.4f, 0}, {-0.45f, 2, -0.2f}, {-1.25f, 0.8f, -0.35f}}, {0, 0.4f, -1});
    m_Sails.AddQuad({{0.25f, 3, 0}, {0.3f, 0.8f, -0.15f}, {1.4f, 0.75f, 0}, {0.8f, 1.85f, -0.05f}}, {0, 0.4f, -1});

    m_Rock.AddTurned({}, std::vector<Vector2f>{{3.6f, -0.2f}, {2.9f, 0.35f}, {1.9f, 0.6f}, {0, 0.7f}}, 9);
    auto radius = [](float height) { return 1.05f - height * 0.05f; };
    for (int band = 0; band < 5; ++band) {
        // Band 0 reaches from 0.5 to 1.8 and band 4 from 5.7 to 7, where the radius has shrunk to
        // 0.7. The gallery ring below starts at that same radius and height, so a change of the
        // bands must move it, too.
        const float low = 0.5f + 1.3f * float(band), high = low + 1.3f;
        (band % 2 ? m_RedBands : m_Tower)
            .AddTurned({}, std::vector<Vector2f>{{radius(low), low}, {radius(high), high}});
    }
    m_RedBands.AddTurned({}, std::vector<Vector2f>{{0.7f, 7}, {1.15f, 7.15f}, {1.15f, 7.3f}, {0.5f, 7.3f}});
    m_RedBands.AddTurned({}, std::vector<Vector2f>{{0.9f, 8.6f}, {0.5f, 9.1f}, {0, 9.4f}});
}

void HarbourView::DrawWater(Brush& brush, Hour hour, float time) {
    Texture*& sky = m_Skies[int(hour)];
    // Painted when an hour is first seen and kept from then on. The backdrop is twice as wide as
    // high, so x is stretched to -0.5 up to 1.5 and the sun stays round.
    if (!sky) sky = CreateTexture(256, [hour](float x, float y) { return PaintSky(hour, 2 * x - 0.5f, y); });
    brush.PlaceAt({});
    brush.Take({.texture = sky, .isLit = false});
    m_Backdrop.Draw();

    // Switched on after the backdrop, which therefore keeps its own colours. The haze stays on for
    // the exhibits, until Draw ends it.
    GfxFogParams haze; // the sea ends in the colour of the sky behind it
    haze.mode = kFogLinear;
    haze.color = PaintSky(hour, 0.5f, 0.36f);
    haze.start = 8, haze.end = 75;
    GetGfxDevice().EnableFog(haze);
    const ColorRGBAf sea = PaintHarbour(hour, 0.99f, 0.02f);
    // The waves are grey and the sea's colour tints them. The offset makes them drift: by one
    // whole repeat across in 50 units of time, and along in 20.
    brush.Take({.color = sea, .texture = m_Waves, .isLit = false, .textureOffset = {time * 0.02f, time * 0.05f}});
    m_Sea.Draw();
}

void HarbourView::DrawLamp(Brush& brush, const Matrix4x4f& place, Hour hour) {
    GfxDevice& device = GetGfxDevice();
    brush.Place(place);
    brush.Take({.color = {1, 0.95f, 0.7f, 1}, .isLit = false});
    device.ImmediateColor(1, 0.95f, 0.7f, 1);
    device.ImmediateShape(0, 0, 0, 0.5f, GfxDevice::kShapeDodecahedron);

    brush.SetBlending(Brush::kLight);
    brush.Take({.isLit = false});
    const float strength = hour == Hour::Noon ? 0.25f : 0.6f;
    device.ImmediateBegin(kPrimitiveTriangles);
    // Four flat triangles, two each way along the lamp's z axis, so the beam turns with the
    // exhibit. Opacity falls from strength at the lamp to 0 at both far corners; along the middle,
    // 13 of the 26 units out, half is left.
    for (float way : {-1.f, 1.f})
        for (float side : {-1.f, 1.f}) { // brightest along the middle
            device.ImmediateColor(1, 0.95f, 0.7f, strength);
            device.ImmediateVertex(0, 0, 0);
            device.ImmediateColor(1, 0.95f, 0.7f, 0);
            device.ImmediateVertex(0, 0, way * 26);
            device.ImmediateVertex(0, side * 2.4f, way * 24);
        }
    device.ImmediateEnd();
    // Only the position is taken over, not the turn, so the glow stays 0.9 in front of the lamp on
    // the side of the eye while the beam sweeps round.
    brush.PlaceAt(place.GetPosition());
    brush.DrawGlow({0, 0, -0.9f}, 2.2f, {1, 0.9f, 0.6f, strength});
    brush.SetBlending(Brush::kOpaque);
}

void HarbourView::DrawExhibits(Brush& brush, Hour hour, float time) {
    Exhibit::GetAll().ForEach([&](Exhibit& exhibit) {
        const Matrix4x4f& place = exhibit.GetGameObject()->GetTransform()->GetLocalToWorldMatrix();
        brush.Place(place);
        switch (exhibit.GetSight()) {
        case Sight::Boat:
            brush.Take({.color = {0.55f, 0.16f, 0.12f, 1}});
            m_Hull.Draw();
            brush.Take({.color = {1, 0.97f, 0.9f, 1}, .glow = 0.25f});
            m_Sails.Draw();
            break;
        case Sight::Buoy: {
            // Bobs between 0.07 and 0.23. The z of the place shifts the phase, so buoys at
            // different depths don't rise in step.
            const float height = 0.15f + 0.08f * std::sin(time * 2 + place.GetPosition().z);
            brush.Take({.isLit = false});
            GetGfxDevice().ImmediateColor(0.95f, 0.35f, 0.12f, 1);
            GetGfxDevice().ImmediateShape(0, height, 0, 0.2f, GfxDevice::kShapeDodecahedron);
            break;
        }
        case Sight::Lighthouse:
            brush.Take({.color = {0.42f, 0.40f, 0.38f, 1}});
            m_Rock.Draw();
            brush.Take({.color = {0.96f, 0.95f, 0.92f, 1}});
            m_Tower.Draw();
            brush.Take({.color = {0.78f, 0.14f, 0.11f, 1}});
            m_RedBands.Draw();
            break;
        case Sight::Lamp: break; // over all others
        }
    });
    // A second round, because the beams are blended with what is already in the picture; an
    // exhibit drawn after them would not be lit up by them.
    Exhibit::GetAll().ForEach([&](Exhibit& exhibit) {
        if (exhibit.GetSight() == Sight::Lamp)
            DrawLamp(brush, exhibit.GetGameObject()->GetTransform()->GetLocalToWorldMatrix(), hour);
    });
}

// Returns the same canvas each time, so a picture lasts until the next call. The 1.5 given to the
// camera is 768 / 512 and has to follow the canvas size.
Texture* HarbourView::Draw(Brush& brush, Hour hour, float time) {
    RenderTexture::SetActive(m_Canvas);
    brush.Clear({0, 0, 0, 1});
    brush.LookFrom(kEye, kTarget, 42, 1.5f);
    GfxVertexLight sun;
    sun.position = Normalize(Vector3f(0.5f, -0.6f, 0.65f));
    sun.color = hour == Hour::Noon ? ColorRGBAf{0.85f, 0.82f, 0.75f, 1} : ColorRGBAf{0.75f, 0.42f, 0.25f, 1};
    brush.SetLamps({&sun, 1},
                   hour == Hour::Noon ? ColorRGBAf{0.45f, 0.5f, 0.55f, 1} : ColorRGBAf{0.3f, 0.25f, 0.4f, 1});
    DrawWater(brush, hour, time);
    DrawExhibits(brush, hour, time);
    GetGfxDevice().DisableFog();
    RenderTexture::SetActive(nullptr);
    return m_Canvas;
}
