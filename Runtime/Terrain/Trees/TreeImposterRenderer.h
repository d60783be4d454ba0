#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Terrain/Trees/TreeDatabase.h"

class Camera;
class RenderTexture;

/// Paints the billboards' images: each kind of tree, side by side in one texture, as an orthographic camera sees it
/// with the viewer's pitch and yaw. It paints only when those or the light change. Once the view rests, it paints a
/// last time into a texture with mip maps.
class TreeImposterRenderer {
public:
    explicit TreeImposterRenderer(const TreeDatabase& database);
    ~TreeImposterRenderer();

    bool IsSupported() const { return m_IsSupported; } // false without render textures: then nothing is painted
    /// Paints if needed. Returns true if GetTexture has changed. The current camera is set up again afterwards.
    bool Update(const Camera& viewer);

    void RepaintAtNextUpdate() { m_Pitch = kNever; } // call it when the light has changed

    RenderTexture* GetTexture() const;
    std::span<const Rectf> GetRectangles() const { return m_Rectangles; } // one for each prototype
    const Matrix4x4f& GetCameraMatrix() const { return m_CameraToWorld; } // at the last painting

    /// Both grow to 1 as the view turns straight down or up.
    struct AngleFactors {
        float tilt;
        float offset; // distance of a billboard in front of its trunk, in half widths
    };
    AngleFactors GetAngleFactors() const;

private:
    static constexpr float kNever = std::numeric_limits<float>::infinity();

    int LayOutRectangles();
    void UseMipMaps(Camera& camera, bool use);
    void Paint(Camera& camera);
    void PaintPrototype(Camera& camera, const TreePrototypeData& prototype, const Rectf& rectangle);

    const TreeDatabase& m_Database;
    const bool m_IsSupported;
    TerrainVector<Rectf> m_Rectangles;
    PPtr<Camera> m_Camera{0};
    OwnedObject<RenderTexture> m_PlainTexture, m_MipMappedTexture;
    bool m_UsesMipMaps = true;
    int m_StableFrames = 0;
    float m_Pitch = kNever, m_Yaw = kNever; // in radians
    Matrix4x4f m_CameraToWorld;
};
