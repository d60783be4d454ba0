/*
 * Appends a shape of a single frame to a mesh's blend shapes: it takes the mesh's shape data, adds
 * the frame and hands the data back.
 */
#include "Samples/Workshop/EngineSide/BlendShape.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/PPtr.h"
#include <cassert>

void AddBlendShape(PackedObject mesh, const char* name, const std::vector<UlmarEngine::Vector3>& offsets) {
    constexpr float kFullWeight = 100;
    std::vector<BlendShapeVertex> frame(offsets.size());
    for (uint32_t i = 0; i < frame.size(); ++i) {
        frame[i].index = i;
        frame[i].vertex = {offsets[i].x, offsets[i].y, offsets[i].z};
    }
    Mesh* target = PPtr<Mesh>(mesh.instanceID);
    // Offsets are matched to vertices by index alone, so there must be one for each vertex, in the
    // mesh's order.
    assert(int(offsets.size()) == int(target->GetVertexCount()));
    BlendShapeData shapes = target->GetBlendShapeData();
    shapes.AddFrame(name, kFullWeight, frame);
    target->SetBlendShapeData(std::move(shapes));
}
