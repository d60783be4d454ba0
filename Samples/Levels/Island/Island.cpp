#include "Samples/Levels/Island/Island.h"
#include "Samples/Levels/Harbour/Palette.h"
#include "Samples/Levels/Island/Landscape.h"
#include "Samples/Levels/Island/Pasture.h"
#include "Samples/Scripts/Yards/Hopper.h"
#include "Samples/Workshop/Props.h"
#include "Samples/Workshop/Signs.h"
#include "Samples/Workshop/Weather.h"
#include "ScriptApi/Graphics/Shader.h"

/// Clear sheets, one below the other, over a floor of the same colour: the deeper the ground, the less of it shows.
static void AddSea(const Ref<Transform>& scene) {
    const auto addSheet = [&](float y, const Ref<Material>& material) {
        const Ref<Transform> sheet = Place(scene, "Sea", {0, y, 0});
        sheet->SetLocalScale(Vector3::one() * 90);
        AddMesh(sheet, GetBuiltin("Mesh", "Plane.fbx"), material, {{"m_CastShadows", false}});
    };
    addSheet(-2.2f, MakePaint(Palette::kSea));
    const Ref<Material> shallows = New<Material>(Shader::Find("Transparent/Diffuse"));
    shallows->SetColor(Rgb(0x25A5B5, 0.42f));
    for (float y : {-1.3f, -0.55f, 0.f}) addSheet(y, shallows);
}

/// Every so often one falls on the knoll beside the meadow, and rolls down to the sea.
static void AddBalls(const Ref<Transform>& scene) {
    constexpr float kX = 20, kZ = 9, kRadius = 0.6f;
    const Ref<Transform> ball = MakePrefab("Ball");
    ball->SetLocalScale(Vector3::one() * (2 * kRadius));
    const Painter stripes = [](float x, float) { return int(x * 6) % 2 ? Palette::kRed : Palette::kChalk; };
    AddMesh(ball, GetBuiltin("Mesh", "Sphere.fbx"), MakePaint(Color::white(), PaintTexture(64, stripes)));
    AddComponent(ball, "SphereCollider", {{"m_Radius", 0.5f}});
    AddComponent(ball, "Rigidbody");
    AddComponent(ball, "NavMeshObstacle", {{"m_Radius", 0.5f}, {"m_Height", 1}}); // the sheep dodge it

    const Ref<Hopper> hopper = AddScript<Hopper>(Place(scene, "Balls", {kX, IslandHeight(kX, kZ) + 2 * kRadius, kZ}));
    hopper->goods = ball->gameObject();
    hopper->interval = 9;
    hopper->lifetime = 18;
}

void MakeIsland(const Ref<Transform>& scene) {
    const Vector3 eye(-9, 15, -57), target(3, 5, 4);
    AddSignpost(PlaceCamera(scene, eye, target), "Island sign", "Day");
    SetWeather(scene, kAfternoon);
    AddSea(scene);
    AddPasture(scene, MakeLandscape(scene));
    AddBalls(scene);
}
