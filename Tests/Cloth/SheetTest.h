#pragma once
#include "Tests/Cloth/ClothTest.h"

using Ulmar::InteractiveCloth;

struct Sheet : ClothTest {
    /// A sheet of 4 kg, 2 m square, with 8 x 8 cells. It extends along x and y, and is turned about x.
    static InteractiveCloth& AddSheet(const Vector3f& position, float degrees, StoredFields fields = {}) {
        GameObject& object = Place(position);
        object.GetTransform()->SetLocalScale({0.25f, 0.25f, 0.25f});
        object.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, degrees));
        fields.insert(fields.begin(), {"m_Mesh", &MakeGridMesh(9, 9)});
        return Add<InteractiveCloth>(object, fields);
    }
    static BoxCollider& AddBar(float height) {
        return Add<BoxCollider>(Place({1, height, 0}), {{"m_Size", {3, 0.05f, 0.05f}}});
    }
    static BoxCollider& AddRail(float z, GameObject* carrier = nullptr) {
        return Add<BoxCollider>(Place({1, 0, z}, carrier), {{"m_Size", {3, 0.05f, 0.05f}}});
    }
    /// A sheet that lies level between rails at z = 0 and 2, and carries what falls into it.
    static InteractiveCloth& AddHammock(BoxCollider& near, BoxCollider& far) {
        return AddSheet(
            {}, 90,
            {{"m_CollisionResponse", 1}, {"m_AttachedColliders", {{&near, false, false}, {&far, false, false}}}});
    }
    /// A cube of side 2 whose faces have vertices of their own. With seams, each face has its own u.
    static Mesh& MakeCube(bool withSeams) {
        std::vector<Vector3f> positions;
        std::vector<Vector2f> uv;
        std::vector<uint32_t> triangles;
        for (uint32_t face = 0; face < 6; ++face) {
            const float side = face % 2 ? -1 : 1;
            const int axis = int(face / 2);
            for (auto [a, b] : {std::pair{-1.f, -1.f}, {1.f, -1.f}, {1.f, 1.f}, {-1.f, 1.f}}) {
                Vector3f& position = positions.emplace_back();
                position[axis] = side;
                position[(axis + 1) % 3] = a * side;
                position[(axis + 2) % 3] = b;
                uv.push_back({withSeams ? float(face) : position.x, 0});
            }
            for (uint32_t corner : {0, 1, 2, 0, 2, 3}) triangles.push_back(4 * face + corner);
        }
        Mesh& mesh = *CreateObject<Mesh>();
        mesh.SetVertices(positions);
        mesh.SetUv(0, uv);
        mesh.SetTriangles(triangles);
        mesh.RecalculateNormals();
        return mesh;
    }
    static MinMaxAABB BoundsOf(const InteractiveCloth& cloth) {
        MinMaxAABB box;
        for (size_t i = 0; i < cloth.GetKitCloth()->GetNumberOfParticles(); ++i)
            box.Encapsulate(FromKit(cloth.GetBuffers().positions[i]));
        return box;
    }
    static float VolumeOf(const InteractiveCloth& cloth) {
        const ClothBuffers& buffers = cloth.GetBuffers();
        auto corner = [&](size_t i) { return FromKit(buffers.positions[buffers.particleIndices[i]]); };
        float volume = 0;
        for (size_t i = 0; i < buffers.indices.size(); i += 3)
            volume += Dot(corner(i), Cross(corner(i + 1), corner(i + 2))) / 6;
        return volume;
    }
};
