#include "Samples/Levels/Harbour/Pieces.h"
#include "Samples/Workshop/Lights.h"
#include "Samples/Workshop/Shape.h"

using namespace Palette;

void MakeLantern(const Ref<Transform>& place, bool isLit) {
    constexpr float kHeight = 2.5f;
    Shape post;
    post.AddCone(kNavy, {}, 0.09f, 0.04f, kHeight, 6);
    post.AddCone(kNavy, {0, kHeight + 0.4f, 0}, 0.3f, 0, 0.22f, 6);
    SetFields(post.ShowAt(place), {{"m_CastShadows", !isLit}}); // a lit lantern's post would shadow its own light

    Shape glass;
    glass.AddCone(isLit ? kWindowLight : kChalk, {0, -0.2f, 0}, 0.12f, 0.2f, 0.4f, 6);
    Ref<Transform> flame = Place(place, "Flame", {0, kHeight + 0.2f, 0});
    glass.ShowAt(flame, MakeGlow(Color::white()));
    if (!isLit) return;
    AddPointLight(flame, kLamplight, 1.6f, 11);

    // A halo is as large as its light's range, so it has a small light of its own, which lights nothing.
    AddComponent(Place(flame, "Halo"), "Light",
                 {{"m_Color", kLamplight}, {"m_Range", 2}, {"m_DrawHalo", true}, {"m_CullingMask.m_Bits", 0}});
}
