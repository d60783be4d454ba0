#include "Samples/Gallery/GalleryShape.h"
#include "Runtime/GfxDevice/GfxDevice.h"

void GalleryShape::Delete::operator()(VBO* buffer) const { GetGfxDevice().DeleteVBO(buffer); }

void GalleryShape::AddSheet(const Vector3f& corner, const Vector3f& across, const Vector3f& up, int columns, int rows,
                            Vector2f textureSize) {
    const Vector3f normal = Normalize(Cross(up, across));
    const int first = int(m_Vertices.size());
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            const float x = float(column) / float(columns), y = float(row) / float(rows);
            m_Vertices.push_back({corner + across * x + up * y, normal, {x * textureSize.x, y * textureSize.y}});
            if (row == rows || column == columns) continue;
            const int here = first + row * (columns + 1) + column, above = here + columns + 1;
            for (int index : {here, above, here + 1, here + 1, above, above + 1}) m_Indices.push_back(uint16_t(index));
        }
}

void GalleryShape::AddQuad(const Vector3f (&round)[4], const Vector3f& facing) {
    Vector3f normal = Normalize(Cross(round[2] - round[0], round[3] - round[1]));
    if (Dot(normal, facing) < 0) normal = -normal;
    const int first = int(m_Vertices.size());
    for (const Vector3f& position : round) m_Vertices.push_back({position, normal, {}});
    for (int index : {0, 1, 2, 0, 2, 3}) m_Indices.push_back(uint16_t(first + index));
}

void GalleryShape::AddBox(const Vector3f& center, const Vector3f& size) {
    const Vector3f x(size.x, 0, 0), y(0, size.y, 0), z(0, 0, size.z), low = center - size / 2;
    AddSheet(low, x, y);
    AddSheet(low + z, -z, y);
    AddSheet(low + x, z, y);
    AddSheet(low + x + z, -x, y);
    AddSheet(low + y, x, z);
}

void GalleryShape::AddTurned(const Vector3f& foot, std::span<const Vector2f> profile, int sides) {
    for (size_t i = 1; i < profile.size(); ++i) {
        const Vector2f low = profile[i - 1], high = profile[i], slope = high - low;
        const int first = int(m_Vertices.size());
        for (int side = 0; side <= sides; ++side) {
            const float angle = 2 * 3.14159265f * float(side) / float(sides);
            const float x = std::cos(angle), z = std::sin(angle);
            const Vector3f normal = Normalize(Vector3f(x * slope.y, -slope.x, z * slope.y));
            for (const Vector2f& point : {low, high})
                m_Vertices.push_back({foot + Vector3f(x * point.x, point.y, z * point.x),
                                      normal,
                                      {float(side) / float(sides), point.y}});
            if (side == sides) continue;
            for (int index : {0, 1, 2, 2, 1, 3}) m_Indices.push_back(uint16_t(first + side * 2 + index));
        }
    }
}

void GalleryShape::AddBall(const Vector3f& center, float radius) {
    constexpr int kRings = 24;
    std::vector<Vector2f> profile;
    for (int i = 0; i <= kRings; ++i) {
        const float angle = 3.14159265f * float(i) / kRings;
        profile.push_back({radius * std::sin(angle), -radius * std::cos(angle)});
    }
    const size_t first = m_Vertices.size();
    AddTurned(center, profile, 2 * kRings);
    for (size_t i = first; i < m_Vertices.size(); ++i) // round, not in rings
        m_Vertices[i].normal = Normalize(m_Vertices[i].position - center);
}

void GalleryShape::AddFrame(const Vector3f& center, Vector2f size, float thickness) {
    constexpr float kDepths[] = {0, 0.09f, 0.09f, 0.03f}; // from the outer edge to the picture
    const float margins[] = {thickness, thickness * 0.75f, thickness * 0.45f, 0};
    auto corner = [&](int ring, int index) { // round the picture
        const float x = size.x / 2 + margins[ring], y = size.y / 2 + margins[ring];
        return center + Vector3f(index % 3 ? x : -x, index / 2 ? y : -y, -kDepths[ring]);
    };
    for (int ring = 0; ring < 3; ++ring)
        for (int i = 0; i < 4; ++i) {
            const int next = (i + 1) % 4;
            AddQuad({corner(ring, i), corner(ring, next), corner(ring + 1, next), corner(ring + 1, i)}, {0, 0, -1});
        }
}

void GalleryShape::Upload() {
    VertexBufferData data;
    data.channels[kShaderChannelVertex] = {0, offsetof(Vertex, position), kVertexFormatFloat, 3};
    data.channels[kShaderChannelNormal] = {0, offsetof(Vertex, normal), kVertexFormatFloat, 3};
    data.channels[kShaderChannelTexCoord0] = {0, offsetof(Vertex, texCoord), kVertexFormatFloat, 2};
    data.streams[0].channelMask =
        ChannelMask(kShaderChannelVertex) | ChannelMask(kShaderChannelNormal) | ChannelMask(kShaderChannelTexCoord0);
    data.streams[0].stride = sizeof(Vertex);
    data.data = m_Vertices.data();
    data.dataSize = int(m_Vertices.size() * sizeof(Vertex));
    data.vertexCount = int(m_Vertices.size());
    m_Buffer.reset(GetGfxDevice().CreateVBO());
    m_Buffer->UpdateVertexData(data);
    m_Buffer->UpdateIndexData({m_Indices.data(), int(m_Indices.size()), int(m_Indices.size() * sizeof(uint16_t))});
}

void GalleryShape::Draw() {
    if (!m_Buffer) Upload();
    VertexChannelBindings channels;
    channels.Bind(kShaderChannelVertex, kVertexInputPosition);
    channels.Bind(kShaderChannelNormal, kVertexInputNormal);
    channels.Bind(kShaderChannelTexCoord0, kVertexInputTexCoord0);
    m_Buffer->DrawVBO(channels, 0, uint32_t(m_Indices.size()), kPrimitiveTriangles, 0, uint32_t(m_Vertices.size()));
}
