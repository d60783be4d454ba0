/*
 * Builds a room whose light is baked while the level is packed, and hangs a live view of the
 * harbour on its wall. Pictures, plinths and skirting go through Room, which collects their boxes
 * and the lamps as it places them; Bake then works out the lightmaps and probes from that
 * collection. So lamps and furniture must come before Bake, and the move to the indoor layer after
 * all of the room is placed. The harbour is built far behind the wall and drawn into a texture by
 * its own camera.
 */
#include "Samples/Levels/Gallery/Gallery.h"
#include "Samples/Levels/Gallery/Paintings.h"
#include "Samples/Levels/Harbour/Harbour.h"
#include "Samples/Levels/Harbour/Pieces.h"
#include "Samples/Scripts/FitWidth.h"
#include "Samples/Scripts/Turntable.h"
#include "Samples/Workshop/EngineSide/BakedLight.h"
#include "Samples/Workshop/EngineSide/Occluders.h"
#include "Samples/Workshop/EngineSide/TextureFormats.h"
#include "Samples/Workshop/Props.h"
#include "Samples/Workshop/Shape.h"
#include "Samples/Workshop/Signs.h"
#include "ScriptApi/Graphics/Renderer.h"

// The wall stands where z is 0, and the viewer where it is negative.

constexpr int kIndoorLayer = 8; // left out by the sun's culling mask
constexpr float kRoomWidth = 14, kRoomHeight = 5, kRoomDepth = 5;
constexpr float kColumnSpacing = 2.85f; // horizontal distance between the pictures
static const Color kPlaster = Rgb(0xC9C2B6);

namespace {
/// What is furnished here blocks the baked light, and is lit by its probes.
struct Room {
    Ref<Transform> root;
    BakedLight light;

    // The box goes to the renderer in the root's space and to the baker with the same numbers. The
    // two agree as long as the root is neither moved, turned nor scaled.
    void Furnish(const Color& color, const Vector3& center, const Vector3& size) {
        SetFields(PlaceBox(root, "Furniture", center, size, MakePaint(color))->GetComponent<Renderer>(),
                  {{"m_UseLightProbes", true}});
        light.blockers.push_back({center, size});
    }

    Ref<Transform> PlacePanel(const char* name, const Vector3& center, const Vector2& size,
                              const Ref<Material>& material) {
        // A quad of one unit, scaled to size. Unlike furniture, a panel is not added to the
        // blockers.
        Ref<Transform> panel = Place(root, name, center);
        panel->SetLocalScale({size.x, size.y, 1});
        AddMesh(panel, GetBuiltin("Mesh", "Quad.fbx"), material);
        return panel;
    }

    // Builds in layers towards the viewer: the frame's front is at z = -0.08, the mount's at -0.09
    // and the picture at -0.1. Keep these gaps, or the surfaces would flicker through one another.
    // The frame shows 0.06 beyond the mount, and the mount 0.06 beyond the picture.
    void Hang(const Ref<Texture>& picture, const Vector2& center, const Vector2& size) {
        Furnish(Rgb(0xA87C3C), {center.x, center.y, -0.04f}, {size.x + 0.24f, size.y + 0.24f, 0.08f});
        Furnish(kPlaster, {center.x, center.y, -0.085f}, {size.x + 0.12f, size.y + 0.12f, 0.01f});
        PlacePanel("Picture", {center.x, center.y, -0.1f}, size, MakeGlow(Color::white(), picture));
    }

    /// Returns a place on top of it.
    Ref<Transform> PlacePlinth(float x) {
        constexpr float kHeight = 0.62f, kZ = -1.5f;
        Furnish(kPlaster, {x, kHeight / 2, kZ}, {0.5f, kHeight, 0.5f});
        // The lamp's x follows the plinth by less than a third: it is -1.725 for the plinth at
        // -1.75, but -0.675 for the one at 1.75, which is therefore lit from its left.
        light.lamps.push_back({{x * 0.3f - 1.2f, 4.6f, -3.6f}, {x, kHeight / 2, kZ}, 42, {0.85f, 0.72f, 0.52f}});
        return Place(root, "Exhibit", {x, kHeight, kZ});
    }

    /// Gives each panel a lightmap of its own, and the room its probes.
    void Bake(const std::vector<Ref<Transform>>& panels) const {
        FieldValue::List lightmaps;
        for (const Ref<Transform>& panel : panels) {
            const Matrix4x4 toWorld = panel->localToWorldMatrix();
            // The built-in quad shows its face against its forward axis, so the lit side is the
            // opposite of forward.
            const Vector3 normal = -panel->forward();
            // Texture coordinates run from 0 to 1 and the quad from -0.5 to 0.5, so (0, 0) is its
            // lower left corner. The panel's matrix takes that to the world.
            const Ref<Texture2D> lightmap = PaintTexture(256, [&](float x, float y) {
                return light.LightSurface(toWorld.MultiplyPoint3x4({x - 0.5f, y - 0.5f, 0}), normal);
            });
            // Without clamping, filtering would mix in light from the opposite edge.
            lightmap->SetWrapMode(TextureWrapMode::Clamp);
            // The size before the push is the index that this lightmap is about to get, so this
            // line has to come first.
            SetFields(panel->GetComponent<Renderer>(), {{"m_LightmapIndex", lightmaps.size()}});
            lightmaps.push_back({lightmap, /* indirect */ PackedObject()});
        }
        // Spans y from 0.8 to 3.2 and z from -2 to -0.4: above the plinths, which end at 0.62, and
        // in front of the frames. A probe inside a blocker would come out dark.
        const Bounds probed({0, 2, -1.2f}, {2 * kColumnSpacing, 2.4f, 1.6f}); // clear of the furniture
        SetFields(GetManager("LightmapSettings"), {{"m_Lightmaps", lightmaps},
                                                   {"m_LightmapsMode", 0 /* single */},
                                                   {"m_LightProbes", light.BakeProbes(probed, {5, 3, 2})}});
    }
};
} // namespace

/// Four paintings, each of another hour of the day and in another texture format.
static void HangSeascapes(Room& room) {
    constexpr TextureFormat kFormats[] = {TextureFormat::RGB565, TextureFormat::DXT1, TextureFormat::ETC_RGB4,
                                          TextureFormat::RGB24};
    for (int i = 0; i < 4; ++i) {
        const Ref<Texture2D> picture =
            PaintTexture(256, [&](float x, float y) { return PaintSeascape(Hour(i), x, y); });
        picture->SetWrapMode(TextureWrapMode::Clamp);
        Compress(picture, kFormats[i]);
        // Fills two columns row by row: 0 is upper left, 1 upper right, 2 lower left and 3 lower
        // right.
        room.Hang(picture, {i % 2 ? kColumnSpacing : -kColumnSpacing, i / 2 ? 1.68f : 2.92f}, {0.8f, 0.8f});
    }
}

static void PlaceExhibits(Room& room) {
    Ref<Material> chrome = MakeMaterial("Chrome");
    chrome->SetTexture("_Cube", As<Texture>(PaintCubemap(128, PaintRoomAround)));
    PlaceBall(room.PlacePlinth(-1.75f), "Ball", {0, 0.24f, 0}, 0.24f, chrome);

    // The boat's body hangs 0.08 below its place, which is 0.01 at this scale, so lifting the
    // model by 0.02 keeps the hull clear of the plinth.
    Ref<Transform> model = Place(room.PlacePlinth(1.75f), "Model boat", {0, 0.02f, 0});
    model->SetLocalScale(Vector3::one() * 0.125f);
    model->SetLocalRotation(Quaternion::Euler(0, 70, 0));
    AddScript<Turntable>(model);
    SetFields(MakeBoat(model, Palette::kRed, Palette::kOchre), {{"m_UseLightProbes", true}});
}

static void MoveIndoors(const Ref<Transform>& place) {
    place->gameObject()->SetLayer(kIndoorLayer);
    for (const Ref<Transform>& child : *place) MoveIndoors(child);
}

/// The wall hides the harbour from the visitor's camera, which therefore culls it.
static Ref<Texture> MakeLivePicture(const Ref<Transform>& scene) {
    // 768 by 512 has the same 3:2 shape as the 3.3 by 2.2 frame it hangs in. Change both together,
    // or the harbour looks stretched.
    const PackedObject picture = MakeAsset("RenderTexture", "Live picture", {{"m_Width", 768}, {"m_Height", 512}});
    const Harbour harbour =
        MakeHarbour(Place(scene, "Harbour", {0, -6, 70}), kAfternoon, {{"m_TargetTexture", picture}});
    // Clears the bit of the indoor layer and leaves the rest set. Otherwise the harbour's sun
    // would shine on a room that already has its light baked in.
    SetFields(harbour.sun, {{"m_CullingMask.m_Bits", ~(1u << kIndoorLayer)}});

    // Both boxes stop 0.05 short of the surfaces that the visitor sees: the wall starts at z =
    // 0.05 and the floor ends at y = -0.05. So they hide what is behind without hiding the panels
    // themselves.
    const Bounds wall({0, kRoomHeight / 2, 0.5f}, {kRoomWidth, kRoomHeight, 0.9f});
    const Bounds floor({0, -0.5f, 0.95f - kRoomDepth}, {kRoomWidth, 0.9f, 2 * kRoomDepth});
    BakeOcclusion({wall, floor}, harbour.scenery, {{}, {100, 100, 100}});
    return As<Texture>(picture);
}

void MakeGallery(const Ref<Transform>& scene) {
    Room room = {Place(scene, "Room"), {}};
    room.light.ambient = {0.36f, 0.38f, 0.44f};
    for (const float x : {-kColumnSpacing, 0.f, kColumnSpacing})
        room.light.lamps.push_back({{x, 4.9f, -2.4f}, {x, 2.4f, 0}, x == 0 ? 92.f : 58.f, {1.05f, 0.88f, 0.62f}});

    room.Hang(MakeLivePicture(scene), {0, 2.3f}, {3.3f, 2.2f});
    HangSeascapes(room);
    PlaceExhibits(room);
    room.Furnish(kPlaster, {0, 0.07f, -0.02f}, {kRoomWidth, 0.14f, 0.04f}); // the skirting board

    Ref<Material> parquet = MakePaint(Color::white(), PaintTexture(256, PaintParquet));
    // One tile covers 2 by 2 units, so the floor repeats it 7 times across and 2.5 times in depth.
    parquet->SetMainTextureScale({kRoomWidth / 2, kRoomDepth / 2});
    Ref<Transform> floor = room.PlacePanel("Floor", {0, 0, -kRoomDepth / 2}, {kRoomWidth, kRoomDepth}, parquet);
    // Turns the quad face up. Bake reads the normal and the place from the transform, so the turn
    // must come before it.
    floor->SetLocalRotation(Quaternion::Euler(90, 0, 0));
    room.Bake(
        {floor, room.PlacePanel("Wall", {0, kRoomHeight / 2, 0}, {kRoomWidth, kRoomHeight}, MakePaint(Rgb(0x33607A)))});
    // The layer is set object by object, so whatever is added under the root later would stay
    // outdoors.
    MoveIndoors(room.root);

    const Ref<Transform> visitor = PlaceCamera(scene, {0, 1.8f, -7.9f}, {0, 1.55f, 0});
    AddScript<FitWidth>(visitor)->narrowest = 0.72f;
    AddSignpost(visitor, "Gallery sign", "Quay");
}
