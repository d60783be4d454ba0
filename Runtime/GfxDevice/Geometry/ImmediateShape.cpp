#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"

static void DrawCube(GfxDevice& device, const Vector3f& center, float size) {
    device.ImmediateBegin(kPrimitiveQuads);
    device.ImmediateNormal(0, 0, 0);
    for (int axis = 0; axis < 3; ++axis)
        for (float side : {-1.f, 1.f}) {
            constexpr float corners[4][2] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
            for (int i = 0; i < 4; ++i) {
                const float* corner = corners[side > 0 ? i : 3 - i]; // all faces have the same winding
                Vector3f v;
                v[axis] = side;
                v[(axis + 1) % 3] = corner[0];
                v[(axis + 2) % 3] = corner[1];
                v = center + v * size;
                device.ImmediateVertex(v.x, v.y, v.z);
            }
        }
    device.ImmediateEnd();
}

static void DrawDodecahedron(GfxDevice& device, const Vector3f& center, float size) {
    // Half of the corners. The others, with indices from 10 on, are their negatives.
    static constexpr Vector3f corners[10] = {
        {0.607f, 0, 0.795f},        {0.188f, 0.577f, 0.795f},   {0.188f, -0.577f, 0.795f}, {-0.491f, 0.357f, 0.795f},
        {-0.491f, -0.357f, 0.795f}, {0.982f, 0, 0.188f},        {0.304f, 0.934f, 0.188f},  {0.304f, -0.934f, 0.188f},
        {-0.795f, 0.577f, 0.188f},  {-0.795f, -0.577f, 0.188f},
    };
    static constexpr uint8_t faces[12][5] = {
        {0, 1, 3, 4, 2},     {0, 2, 7, 18, 5},    {0, 5, 19, 6, 1},    {1, 6, 17, 8, 3},
        {2, 4, 9, 16, 7},    {3, 8, 15, 9, 4},    {5, 18, 13, 14, 19}, {6, 19, 14, 12, 17},
        {7, 16, 11, 13, 18}, {8, 17, 12, 10, 15}, {9, 15, 10, 11, 16}, {10, 12, 14, 13, 11},
    };
    constexpr float kRadius = 1.258408f; // of the corners, where the faces lie at a distance of 1
    device.ImmediateBegin(kPrimitiveTriangles);
    device.ImmediateNormal(0, 0, 0);
    for (const auto& face : faces)
        for (int i = 1; i < 4; ++i)
            for (int corner : {face[0], face[i], face[i + 1]}) {
                Vector3f v = corner < 10 ? corners[corner] : -corners[corner - 10];
                v = center + v * (size * kRadius);
                device.ImmediateVertex(v.x, v.y, v.z);
            }
    device.ImmediateEnd();
}

void GfxDevice::ImmediateShape(float x, float y, float z, float size, Shape shape) {
    if (shape == kShapeCube)
        DrawCube(*this, {x, y, z}, size);
    else if (shape == kShapeDodecahedron)
        DrawDodecahedron(*this, {x, y, z}, size);
    else
        ReportFormatted(__FILE__, __LINE__, kReportFatal, 0, "Unknown ImmediateShape");
}
