/*
 * Draws the gallery in one frame, with a floor that mirrors it. The constructor builds shapes and
 * textures once; drawing then only sets camera, lamps and materials and sends the shapes again.
 * Walls and plinths are drawn twice: upside down within the floor's outline, and upright after the
 * floor has been laid over that reflection. The methods share one brush and rely on the view,
 * lamps and stencil that were set before them, and those that change the blending set it back to
 * opaque.
 */
#include "Samples/Gallery/Room.h"
#include "Samples/Gallery/GalleryTextures.h"
#include "Samples/Gallery/Paintings.h"

// The wall stands where z is 0, and the viewer where it is negative.

static constexpr Vector3f kEye(0, 1.7f, -7.4f), kTarget(0, 1.62f, 0);
static constexpr Vector3f kLeftPlinth(-1.6f, 0, -1.5f), kRightPlinth(1.6f, 0, -1.5f);
static constexpr float kPlinthHeight = 0.72f;
// The crystal's tips reach from 0.79 to 1.23 in height and the case from 0.72 to 1.3, so the
// crystal floats inside and the case stands on the plinth. Move or resize one only with the other
// in mind.
static constexpr Vector3f kCrystalPlace = kRightPlinth + Vector3f(0, kPlinthHeight + 0.27f, 0);
static constexpr Vector3f kCaseSize(0.46f, 0.58f, 0.46f), kCaseCenter = kRightPlinth +
                                                                        Vector3f(0, kPlinthHeight + 0.29f, 0);

Room::Room() : m_Parquet(CreateTexture(256, PaintParquet, RGB24)), m_RoomAround(CreateCubemap(128, PaintRoomAround)) {
    // One hour of the day each, and one way to store it.
    static constexpr TextureFormat kFormats[] = {RGB565, DXT1, ETC_RGB4, PVRTC_RGB4};
    for (int i = 0; i < 4; ++i) {
        // i is copied into the painter and serves as the number of the Hour. It also picks the
        // place: odd ones hang on the right, and 2 and 3 in the lower row.
        const Painter painter = [i](float x, float y) { return PaintHarbour(Hour(i), x, y); };
        Picture& picture = m_Pictures[i];
        // RGB565 is made of plain pixels and takes the ordinary way; the three others are block
        // formats and have to be packed first.
        picture.texture = IsCompressedTextureFormat(kFormats[i]) ? CreatePackedTexture(256, painter, kFormats[i])
                                                                 : CreateTexture(256, painter, kFormats[i]);
        const Vector3f center(i % 2 ? 2.95f : -2.95f, i / 2 ? 1.55f : 2.95f, 0);
        constexpr float kSize = 0.92f;
        // Wall, mount and picture lie at 0, -0.02 and -0.03, each a little nearer to the viewer.
        // In one plane they would flicker through each other. The mount shows as a border of (1.06
        // - 0.92) / 2 = 0.07.
        picture.canvas.AddSheet(center - Vector3f(kSize / 2, kSize / 2, 0.03f), {kSize, 0, 0}, {0, kSize, 0}, 6, 6);
        m_Mounts.AddSheet(center - Vector3f(0.53f, 0.53f, 0.02f), {1.06f, 0, 0}, {0, 1.06f, 0}, 6, 6);
        m_Frames.AddFrame(center, {1.06f, 1.06f}, 0.07f);
    }
    m_LargeCanvas.AddSheet({-1.5f, 1.3f, -0.03f}, {3, 0, 0}, {0, 2, 0}, 12, 8);
    m_Frames.AddFrame({0, 2.3f, 0}, {3, 2}, 0.13f);

    // 150 by 50 pieces make squares of 0.12. The lamps' cones end on this wall, and with large
    // pieces their edges would turn ragged.
    m_Wall.AddSheet({-9, 0, 0}, {18, 0, 0}, {0, 6, 0}, 150, 50);
    m_Skirting.AddBox({0, 0.08f, -0.03f}, {18, 0.16f, 0.06f});
    m_Floor.AddSheet({-9, 0, -8}, {18, 0, 0}, {0, 0, 8}, 72, 32, {9, 4});
    for (const Vector3f& place : {kLeftPlinth, kRightPlinth}) {
        m_Plinths.AddBox(place + Vector3f(0, kPlinthHeight / 2, 0), {0.52f, kPlinthHeight, 0.52f});
        m_Plinths.AddBox(place + Vector3f(0, 0.04f, 0), {0.6f, 0.08f, 0.6f});
    }
    m_Ball.AddBall(kLeftPlinth + Vector3f(0, kPlinthHeight + 0.25f, 0), 0.25f);
    m_Case.AddBox(kCaseCenter, kCaseSize);
}

void Room::LightLamps(bool isMirrored) {
    // View and lamps are set together, so a pass that switches between upright and mirrored can't
    // keep the lamps of the other view. This has to run before anything in the room is drawn.
    m_Brush.LookFrom(kEye, kTarget, 38, 1.5f, isMirrored ? Brush::kMirroredInFloor : Brush::kUpright);
    GfxVertexLight lamps[4];
    for (int i = 0; i < 3; ++i) { // one for each column of pictures
        const float x = 2.95f * float(i - 1);
        lamps[i].type = kVertexLightSpot;
        lamps[i].position = {x, 5.2f, -2.6f};
        // Lamp and target share the same x, so the three point in parallel, down and towards the
        // wall. The middle one has a wider cone for the large picture.
        lamps[i].spotDirection = Normalize(Vector3f(x, 2.1f, 0) - lamps[i].position);
        lamps[i].spotAngle = i == 1 ? 72 : 52;
        lamps[i].color = {1.25f, 1.12f, 0.92f, 1};
        lamps[i].quadraticAttenuation = 0.015f;
    }
    lamps[3].type = kVertexLightPoint; // the window behind the viewer
    lamps[3].position = {-3, 4, -8};
    lamps[3].color = {0.62f, 0.66f, 0.72f, 1};
    lamps[3].quadraticAttenuation = 0.01f;
    m_Brush.SetLamps(lamps, {0.22f, 0.24f, 0.28f, 1});
}

void Room::DrawWalls() {
    m_Brush.PlaceAt({});
    m_Brush.Take({.color = {0.17f, 0.30f, 0.36f, 1}});
    m_Wall.Draw();
    m_Brush.Take({.color = {0.85f, 0.84f, 0.80f, 1}});
    m_Skirting.Draw();
    m_Brush.Take({.color = {0.50f, 0.36f, 0.17f, 1}, .glow = 0.35f, .shine = 0.2f});
    m_Frames.Draw();
    m_Brush.Take({.color = {0.80f, 0.78f, 0.73f, 1}});
    m_Mounts.Draw();
    constexpr ColorRGBAf kUnderGlass = {0.52f, 0.52f, 0.52f, 1}; // glowing, too: the lamps only shade it
    for (Picture& picture : m_Pictures) {
        m_Brush.Take({.color = kUnderGlass, .texture = picture.texture, .glow = 0.8f});
        picture.canvas.Draw();
    }
    // Draw has to fill in m_HarbourPicture before this runs; until the first frame it is null.
    m_Brush.Take({.color = kUnderGlass, .texture = m_HarbourPicture, .glow = 0.8f});
    m_LargeCanvas.Draw();
}

/// Facet by facet: two pyramids, one on the other.
void Room::DrawCrystal(float time) {
    GfxDevice& device = GetGfxDevice();
    constexpr int kSides = 6;
    // Corner 6 falls on corner 0 again, after a full turn, so the last facet closes the ring
    // without a special case.
    auto corner = [](int i) {
        const float angle = 2 * 3.14159265f * float(i) / kSides;
        return Vector3f(0.13f * std::cos(angle), 0, 0.13f * std::sin(angle));
    };
    m_Brush.PlaceAt(kCrystalPlace, time * 40 + 10);
    m_Brush.Take({.color = {0.95f, 0.32f, 0.42f, 1}, .glow = 0.15f, .shine = 0.9f});
    device.ImmediateBegin(kPrimitiveTriangles);
    for (float tip : {0.24f, -0.2f})
        for (int i = 0; i < kSides; ++i) {
            const Vector3f a = corner(i), b = corner(i + 1), c(0, tip, 0);
            // The order of the corners makes the normals of the upper pyramid point inwards and
            // those of the lower one outwards. As the crystal's middle is the origin, a itself
            // points outwards and shows which to turn round. One normal for three corners keeps
            // the facet flat.
            Vector3f normal = Normalize(Cross(b - a, c - a));
            if (Dot(normal, a) < 0) normal = -normal;
            device.ImmediateNormal(normal.x, normal.y, normal.z);
            for (const Vector3f& v : {a, b, c}) device.ImmediateVertex(v.x, v.y, v.z);
        }
    device.ImmediateEnd();
}

void Room::DrawCaseEdges() {
    GfxDevice& device = GetGfxDevice();
    device.ImmediateColor(0.85f, 0.95f, 1, 0.5f);
    device.ImmediateBegin(kPrimitiveLines);
    // Four edges run along each axis, twelve in all. i picks the signs on the two other axes, and
    // the inner loop flips the sign along the edge. Axis 0 with i = 1 goes from (0.5, 0.5, -0.5)
    // to (-0.5, 0.5, -0.5), before scaling.
    for (int axis = 0; axis < 3; ++axis)
        for (int i = 0; i < 4; ++i) {
            Vector3f side(0.5f, 0.5f, 0.5f);
            side[(axis + 1) % 3] *= i % 2 ? 1.f : -1.f;
            side[(axis + 2) % 3] *= i / 2 ? 1.f : -1.f;
            for (int end = 0; end < 2; ++end, side[axis] = -side[axis]) {
                const Vector3f v = kCaseCenter + Scale(side, kCaseSize);
                device.ImmediateVertex(v.x, v.y, v.z);
            }
        }
    device.ImmediateEnd();
}

void Room::DrawPlinths(float time) {
    m_Brush.PlaceAt({});
    m_Brush.Take({.color = {1, 0.96f, 0.88f, 1}});
    m_Plinths.Draw();
    m_Brush.Take({.texture = m_RoomAround, .isLit = false});
    m_Ball.Draw();
    DrawCrystal(time);
    // DrawCrystal has moved and turned the place, while glow, case and edges are given in the
    // room's coordinates. They follow the solid things because they blend with what is behind
    // them; the case comes last, as it encloses the crystal.
    m_Brush.PlaceAt({});
    m_Brush.SetBlending(Brush::kLight);
    m_Brush.DrawGlow(kCrystalPlace, 0.42f, {1, 0.35f, 0.45f, 0.25f});
    m_Brush.SetBlending(Brush::kGlass);
    m_Brush.Take({.color = {0.75f, 0.9f, 1, 0.07f}, .isLit = false});
    m_Case.Draw();
    DrawCaseEdges();
    m_Brush.SetBlending(Brush::kOpaque);
}

/// First the room upside down, where the floor is seen, and then the floor over it like a stained glass.
void Room::DrawFloor(float time) {
    LightLamps(false);
    m_Brush.PlaceAt({});
    // Draws the floor without showing it, just to mark its pixels in the stencil. Without this the
    // upside-down room would also appear outside the floor.
    m_Brush.SetStencil(Brush::kMarking);
    m_Brush.SetBlending(Brush::kInvisible);
    m_Floor.Draw();

    m_Brush.SetStencil(Brush::kWhereMarked);
    m_Brush.SetBlending(Brush::kOpaque);
    LightLamps(true);
    DrawWalls();
    DrawPlinths(time);

    // Back to the upright view, both for the floor itself and for the walls and plinths that Draw
    // adds afterwards.
    LightLamps(false);
    m_Brush.PlaceAt({});
    m_Brush.SetBlending(Brush::kGlass);
    m_Brush.Take({.color = {1, 0.96f, 0.9f, 0.58f}, .texture = m_Parquet, .glow = 0.25f});
    m_Floor.Draw();
    // Without this reset the upright room would be drawn on the floor's pixels alone.
    m_Brush.SetStencil(Brush::kEverywhere);
    m_Brush.SetBlending(Brush::kOpaque);
}

void Room::Draw(Hour hour, float time) {
    // Comes first, because the harbour uses the same brush with its own target, camera and lamps.
    // The room sets its own view again in DrawFloor, which must therefore run before the two calls
    // after it.
    m_HarbourPicture = m_Harbour.Draw(m_Brush, hour, time);
    m_Brush.Clear({0, 0, 0, 1});
    DrawFloor(time);
    DrawWalls();
    DrawPlinths(time);
}
