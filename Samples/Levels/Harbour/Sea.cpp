#include "Samples/Levels/Harbour/Pieces.h"
#include "Samples/Workshop/Props.h"

constexpr int kWaterLayer = 4;
constexpr int kMirrorWidth = 512, kMirrorHeight = 256; // wide enough for a screen of 2 : 1

/// A second camera, as far below the water as the first is above, draws the mirror image into a texture.
static Ref<Material> MakeMirror(const Ref<Transform>& parent, const Vector3& eye, const Vector3& target) {
    const PackedObject image = MakeAsset("RenderTexture", "Mirror image",
                                         {{"m_Width", kMirrorWidth},
                                          {"m_Height", kMirrorHeight},
                                          {"m_TextureSettings.m_WrapMode", TextureWrapMode::Clamp}});
    const Vector3 flip(1, -1, 1);
    PlaceCamera(parent, Vector3::Scale(eye, flip), Vector3::Scale(target, flip),
                {{"m_TargetTexture", image}, {"m_Depth", -1}, {"m_CullingMask.m_Bits", ~(1u << kWaterLayer)}});

    const Matrix4x4 lens = Matrix4x4::Perspective(kFieldOfView, float(kMirrorWidth) / kMirrorHeight, 1, 2);
    Ref<Material> mirror = MakeMaterial("Water");
    mirror->SetMainTexture(As<Texture>(image));
    mirror->SetVector("_Lens", {lens.m00, lens.m11, 0, 0});
    return mirror;
}

void MakeSea(const Ref<Transform>& parent, const Vector3& eye, const Vector3& target) {
    Ref<Transform> sea = Place(parent, "Sea", {0, 0, 260});
    sea->SetLocalScale(Vector3::one() * 60);
    sea->gameObject()->SetLayer(kWaterLayer);

    // It is drawn twice: as paint, which takes light and shadows, and then as a mirror.
    AddComponent(sea, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", "Plane.fbx")}});
    AddComponent(
        sea, "MeshRenderer",
        {{"m_Materials", {MakePaint(Palette::kSea), MakeMirror(parent, eye, target)}}, {"m_CastShadows", false}});
}
