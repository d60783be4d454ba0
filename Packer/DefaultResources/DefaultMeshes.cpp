// Seen from outside, triangles run clockwise: (b - a) x (c - a) points outwards.
#include "Packer/DefaultResources/DefaultMeshes.h"
#include "Packer/DefaultResources/DefaultResources.h"
#include "Runtime/Meshes/Mesh.h"
#include <map>
#include <numbers>

namespace {
constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kRadius = 0.5f;     // radius of sphere, cylinder and capsule
constexpr float kHalfHeight = 1;    // half the height of cylinder and capsule
constexpr int kSegmentsAround = 24; // around the axis of all round meshes
constexpr int kSegmentsPerQuarter = kSegmentsAround / 4;
constexpr int kPlaneSize = 10; // side of the plane, in units and in cells

struct Shape {
    std::vector<Vector3f> positions, normals;
    std::vector<Vector4f> tangents;
    std::vector<Vector2f> uv;
    std::vector<uint32_t> triangles;

    void AddVertex(const Vector3f& position, const Vector3f& normal, const Vector3f& alongU, const Vector2f& texCoord) {
        positions.push_back(position);
        normals.push_back(normal);
        tangents.push_back({alongU.x, alongU.y, alongU.z, -1}); // v runs along tangent x normal
        uv.push_back(texCoord);
    }
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c) {
        const bool isDegenerate =
            positions[a] == positions[c] || positions[b] == positions[c]; // triangles at a pole have no area
        if (!isDegenerate) triangles.insert(triangles.end(), {a, b, c});
    }
    /// Adds triangles between the last rows x columns vertices. Seen from outside, rows run right and follow upwards.
    void ConnectGrid(int rows, int columns) {
        const uint32_t first = uint32_t(positions.size()) - uint32_t(rows * columns);
        for (int row = 0; row + 1 < rows; ++row)
            for (int column = 0; column + 1 < columns; ++column) {
                const uint32_t low = first + uint32_t(row * columns + column), high = low + uint32_t(columns);
                AddTriangle(low, high, high + 1);
                AddTriangle(low, high + 1, low + 1);
            }
    }
};

// ---- Flat faces

void AddSquare(Shape& shape, const Vector3f& center, const Vector3f& right, const Vector3f& up, int size = 1) {
    for (int row = 0; row <= size; ++row)
        for (int column = 0; column <= size; ++column) {
            const Vector2f uv = {float(column) / float(size), float(row) / float(size)};
            const Vector3f offset = (right * (uv.x - 0.5f) + up * (uv.y - 0.5f)) * float(size);
            shape.AddVertex(center + offset, Cross(up, right), right, uv);
        }
    shape.ConnectGrid(size + 1, size + 1);
}

Shape MakeQuad() { // faces -z
    Shape shape;
    AddSquare(shape, {}, {1, 0, 0}, {0, 1, 0});
    return shape;
}

Shape MakePlane() { // faces up
    Shape shape;
    AddSquare(shape, {}, {1, 0, 0}, {0, 0, 1}, kPlaneSize);
    return shape;
}

Shape MakeCube() {
    Shape shape;
    for (const Vector3f& normal : {Vector3f{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}}) {
        const Vector3f up = normal.y == 0 ? Vector3f{0, 1, 0} : Vector3f{0, 0, 1};
        AddSquare(shape, normal * 0.5f, Cross(normal, up), up);
    }
    return shape;
}

// ---- Surfaces of revolution, around the y axis

struct ProfilePoint {
    Vector2f position, normal; // x away from the axis
};

/// Turns a profile, which runs upwards on the outside, around the y axis. v follows the profile's length.
void Revolve(Shape& shape, const std::vector<ProfilePoint>& profile) {
    std::vector<float> distances = {0};
    for (size_t i = 1; i < profile.size(); ++i)
        distances.push_back(distances.back() + Magnitude(profile[i].position - profile[i - 1].position));

    for (size_t i = 0; i < profile.size(); ++i)
        for (int segment = 0; segment <= kSegmentsAround; ++segment) {
            const float angle = 2 * kPi * float(segment % kSegmentsAround) / kSegmentsAround; // the seam closes exactly
            const float cosine = std::cos(angle), sine = std::sin(angle);
            auto turn = [&](const Vector2f& p) { return Vector3f{p.x * cosine, p.y, p.x * sine}; };
            shape.AddVertex(turn(profile[i].position), turn(profile[i].normal), {-sine, 0, cosine},
                            {float(segment) / kSegmentsAround, distances[i] / distances.back()});
        }
    shape.ConnectGrid(int(profile.size()), kSegmentsAround + 1);
}

/// Two hemispheres that are moved apart, each by the offset. With 0 they form a sphere.
Shape MakeCapsule(float hemisphereOffset) {
    std::vector<ProfilePoint> profile;
    for (int step = -kSegmentsPerQuarter; step <= kSegmentsPerQuarter; ++step) {
        const float latitude = kPi / 2 * float(step) / kSegmentsPerQuarter;
        const Vector2f normal = {std::abs(step) == kSegmentsPerQuarter ? 0 : std::cos(latitude), std::sin(latitude)};
        if (step <= 0) profile.push_back({normal * kRadius - Vector2f{0, hemisphereOffset}, normal});
        if (step > 0 || (step == 0 && hemisphereOffset > 0))
            profile.push_back({normal * kRadius + Vector2f{0, hemisphereOffset}, normal});
    }
    Shape shape;
    Revolve(shape, profile);
    return shape;
}

Shape MakeCylinder() {
    constexpr Vector2f kDown = {0, -1}, kOut = {1, 0}, kUp = {0, 1};
    Shape shape;
    Revolve(shape, {{{0, -kHalfHeight}, kDown}, {{kRadius, -kHalfHeight}, kDown}});
    Revolve(shape, {{{kRadius, kHalfHeight}, kUp}, {{0, kHalfHeight}, kUp}});
    for (size_t i = 0; i < shape.positions.size(); ++i) { // the caps show the texture flat
        const Vector3f& position = shape.positions[i];
        shape.uv[i] = {position.x + 0.5f, position.z * shape.normals[i].y + 0.5f};
        shape.tangents[i] = {1, 0, 0, -1};
    }
    Revolve(shape, {{{kRadius, -kHalfHeight}, kOut}, {{kRadius, kHalfHeight}, kOut}});
    return shape;
}

// ---- Light volumes: positions only

Shape MakeUnitIcosahedron() {
    constexpr float g = std::numbers::phi_v<float>;
    Shape shape;
    shape.positions = {{-1, g, 0},  {1, g, 0},  {-1, -g, 0}, {1, -g, 0}, {0, -1, g},  {0, 1, g},
                       {0, -1, -g}, {0, 1, -g}, {g, 0, -1},  {g, 0, 1},  {-g, 0, -1}, {-g, 0, 1}};
    shape.triangles = {0, 11, 5,  0, 5,  1, 0, 1, 7, 0, 7,  10, 0, 10, 11, 1, 5, 9, 5, 11,
                       4, 11, 10, 2, 10, 7, 6, 7, 1, 8, 3,  9,  4, 3,  4,  2, 3, 2, 6, 3,
                       6, 8,  3,  8, 9,  4, 9, 5, 2, 4, 11, 6,  2, 10, 8,  6, 7, 9, 8, 1};
    for (Vector3f& position : shape.positions) position = Normalize(position);
    return shape;
}

/// Splits each triangle into four, with the new vertices on the unit sphere.
Shape Subdivide(Shape shape) {
    std::map<std::pair<uint32_t, uint32_t>, uint32_t> middles;
    auto middle = [&](uint32_t a, uint32_t b) {
        const auto [found, isNew] = middles.emplace(std::minmax(a, b), uint32_t(shape.positions.size()));
        if (isNew) shape.positions.push_back(Normalize(shape.positions[a] + shape.positions[b]));
        return found->second;
    };
    std::vector<uint32_t> triangles;
    for (size_t i = 0; i < shape.triangles.size(); i += 3) {
        const uint32_t a = shape.triangles[i], b = shape.triangles[i + 1], c = shape.triangles[i + 2];
        const uint32_t ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
        triangles.insert(triangles.end(), {a, ab, ca, b, bc, ab, c, ca, bc, ab, bc, ca});
    }
    shape.triangles = triangles;
    return shape;
}

/// Scales the shape until no face cuts into the unit sphere, which is a point light's range.
Shape EncloseUnitSphere(Shape shape) {
    float nearestFace = 1;
    for (size_t i = 0; i < shape.triangles.size(); i += 3) {
        auto corner = [&](size_t k) { return shape.positions[shape.triangles[i + k]]; };
        const Vector3f normal = Normalize(Cross(corner(1) - corner(0), corner(2) - corner(0)));
        nearestFace = std::min(nearestFace, Dot(normal, corner(0)));
    }
    for (Vector3f& position : shape.positions) position /= nearestFace;
    return shape;
}

Shape MakePyramid() { // around a spot light's cone of 90 degrees and range 1, which shines along +z
    Shape shape;
    shape.positions = {{0, 0, 0}, {-1, -1, 1}, {1, -1, 1}, {1, 1, 1}, {-1, 1, 1}};
    shape.triangles = {0, 2, 1, 0, 3, 2, 0, 4, 3, 0, 1, 4, 1, 2, 3, 1, 3, 4};
    return shape;
}
} // namespace

void AddDefaultMeshes(DefaultResources& resources) {
    auto add = [&](const char* fileName, const char* name, const Shape& shape) {
        Mesh& mesh = *CreateObject<Mesh>();
        mesh.SetName(name);
        mesh.SetVertices(shape.positions);
        mesh.SetNormals(shape.normals);
        mesh.SetTangents(shape.tangents);
        mesh.SetUv(0, shape.uv);
        mesh.SetTriangles(shape.triangles);
        resources.Add(mesh, fileName);
    };
    add("Cube.fbx", "Cube", MakeCube());
    add("Quad.fbx", "Quad", MakeQuad());
    for (const std::string prefix : {"", "New-"}) { // levels refer to these under either name
        add((prefix + "Sphere.fbx").c_str(), "Sphere", MakeCapsule(0));
        add((prefix + "Capsule.fbx").c_str(), "Capsule", MakeCapsule(kHalfHeight - kRadius));
        add((prefix + "Cylinder.fbx").c_str(), "Cylinder", MakeCylinder());
        add((prefix + "Plane.fbx").c_str(), "Plane", MakePlane());
    }
    add("icosahedron.fbx", "Icosahedron", EncloseUnitSphere(MakeUnitIcosahedron()));
    add("icosphere.fbx", "Icosphere", EncloseUnitSphere(Subdivide(MakeUnitIcosahedron())));
    add("pyramid.fbx", "Pyramid", MakePyramid());
}
