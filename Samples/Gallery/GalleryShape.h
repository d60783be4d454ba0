#pragma once
#include "Runtime/GfxDevice/VertexChannels.h"
#include <memory>
#include <span>
#include <vector>

class VBO;

/// A mesh that is put together piece by piece and then drawn from the device's memory, as often as you like.
class GalleryShape {
public:
    /// A flat piece that faces whoever sees `across` go right and `up` go up. Lamps draw soft edges on a fine grid.
    void AddSheet(const Vector3f& corner, const Vector3f& across, const Vector3f& up, int columns = 1, int rows = 1,
                  Vector2f textureSize = {1, 1});
    void AddQuad(const Vector3f (&round)[4], const Vector3f& facing); // the side that lamps light
    void AddBox(const Vector3f& center, const Vector3f& size);        // without a lower side
    /// Turned round an upright axis; the profile goes up, in radius and height.
    void AddTurned(const Vector3f& foot, std::span<const Vector2f> profile, int sides = 24);
    void AddBall(const Vector3f& center, float radius);
    void AddFrame(const Vector3f& center, Vector2f size, float thickness); // for a picture that faces -z

    void Draw();

private:
    struct Vertex {
        Vector3f position, normal;
        Vector2f texCoord;
    };
    struct Delete {
        void operator()(VBO* buffer) const;
    };
    void Upload();

    std::vector<Vertex> m_Vertices;
    std::vector<uint16_t> m_Indices;
    std::unique_ptr<VBO, Delete> m_Buffer; // once it was drawn
};
