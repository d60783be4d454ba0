#include "Runtime/Sprites/SpriteRenderData.h"
#include "Runtime/Textures/Texture2D.h"

bool SpriteRenderData::IsValidTriangleList() const {
    return vertices.size() <= kMaxVertices && indices.size() % 3 == 0 &&
           std::ranges::all_of(indices, [&](uint16_t index) { return index < vertices.size(); });
}

void SpriteRenderData::GenerateFullRectMesh(const Rectf& rect, Vector2f offset, float pixelsToUnits) {
    const Vector2f half = {rect.width / 2, rect.height / 2};
    uvTransform = {pixelsToUnits, half.x + rect.x + offset.x, pixelsToUnits, half.y + rect.y + offset.y};

    const Vector2f min = (-half - offset) / pixelsToUnits, max = (half - offset) / pixelsToUnits;
    vertices = {{{min.x, max.y, 0}, {}}, {{max.x, max.y, 0}, {}}, {{min.x, min.y, 0}, {}}, {{max.x, min.y, 0}, {}}};
    indices = {0, 1, 2, 2, 1, 3};
}

void SpriteRenderData::ApplyUVTransform() {
    if (!(settingsRaw & kUsesUVTransform)) uvPending = false;
    if (!uvPending) return;
    const Texture2D* image = texture;
    if (!image) return;

    // Sprites sample the unscaled image, which is padded where the device can't take its size.
    const float width = float(image->GetGLWidth()), height = float(image->GetGLHeight());
    for (SpriteVertex& vertex : vertices) {
        vertex.uv.x = (vertex.position.x * uvTransform.x + uvTransform.y) / width;
        vertex.uv.y = (vertex.position.y * uvTransform.z + uvTransform.w) / height;
    }
    uvPending = false;
}
