#pragma once
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/TextureStage.h"
#include <span>

class Texture;

/// How a surface looks.
struct Paint {
    ColorRGBAf color = {1, 1, 1, 1};
    Texture* texture = nullptr; // a cube map is a mirror
    float glow = 0;             // light of its own, from 0 to 1
    float shine = 0;
    bool isLit = true; // else it has its colour, whatever the lamps do
    Vector2f textureOffset = {};
};

/// Draws with the graphics device alone: no camera, no material, no program.
class Brush {
public:
    Brush();
    ~Brush();

    void Clear(const ColorRGBAf& color);
    enum View { kUpright, kMirroredInFloor };
    /// The width of the picture counts when it is narrower than wanted, the height otherwise.
    void LookFrom(const Vector3f& eye, const Vector3f& target, float degreesHigh, float wantedAspect,
                  View view = kUpright);
    void SetLamps(std::span<const GfxVertexLight> lamps, const ColorRGBAf& ambient); // after the view: up to four
    void Place(const Matrix4x4f& world);
    void PlaceAt(const Vector3f& position, float degreesRound = 0);

    enum Blending { kOpaque, kGlass, kLight, kInvisible };
    void SetBlending(Blending blending); // all but the first leave the depth as it is
    enum Stencil { kEverywhere, kMarking, kWhereMarked };
    void SetStencil(Stencil stencil);
    void Take(const Paint& paint);

    /// A soft round light, seen from in front.
    void DrawGlow(const Vector3f& center, float radius, const ColorRGBAf& color);

private:
    TextureCombinersHandle GetCombiners(Texture* texture, Vector2f offset);

    GfxDevice& m_Device = GetGfxDevice();
    ShadeWork::PropertySheet m_Textures;
    ShadeWork::TextureStage m_Flat, m_Mirror;
    TextureCombinersHandle m_None = nullptr, m_FlatTexture = nullptr, m_MirrorTexture = nullptr;
};
