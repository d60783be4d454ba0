#include "Platform/Occlusion/Baker.h"
#include "Platform/Occlusion/Query.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Occlusion/OcclusionCamera.h"
#include "Runtime/Camera/Scene/SceneCullingParameters.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/Math/Quaternion.h"
#include <gtest/gtest.h>
#include <random>

using namespace Occlusion;

namespace {
std::mt19937 s_Random;
float Between(float low, float high) { return std::uniform_real_distribution(low, high)(s_Random); }
Vector3f Somewhere() { return {Between(-9, 9), Between(-2, 2), Between(-9, 9)}; }

/// Walls from floor to ceiling, and objects that are points.
BakeInput MakeMaze() {
    BakeInput input;
    input.viewVolume = {{-12, -5, -12}, {12, 5, 12}};
    for (int i = 0; i < 16; ++i) {
        const Vector3f at = Somewhere();
        const float length = Between(1, 4), x = i % 2 ? length : 0.2f, z = i % 2 ? 0.2f : length;
        input.occluders.push_back({{at.x - x, -5, at.z - z}, {at.x + x, 5, at.z + z}});
    }
    for (uint32_t i = 0; i < 200; ++i) {
        const Vector3f at = Somewhere();
        input.objects.push_back({{{at.x, at.y, at.z}, {at.x, at.y, at.z}}, i});
    }
    return input;
}

Vector3f ToVector(const Point& point) { return {point[0], point[1], point[2]}; }

bool IsBlocked(const BakeInput& maze, const Vector3f& from, const Vector3f& to) {
    return std::ranges::any_of(maze.occluders, [&](const Box& wall) {
        float enter;
        return IntersectRayAABB({from, to - from}, AABB(MinMaxAABB(ToVector(wall.min), ToVector(wall.max))), enter) &&
               enter <= 1;
    });
}
} // namespace

TEST(Occlusion, WhatARayReachesIsNeverHiddenAndMostOfTheRestIs) {
    s_Random.seed(1);
    const BakeInput maze = MakeMaze();
    const auto data = Data::Load(Bake(maze).Save());
    ASSERT_TRUE(data);
    Visibility visibility;
    int blocked = 0, culled = 0;
    for (int view = 0; view < 300; ++view) {
        const bool isOrthographic = view % 3 == 0;
        const Vector3f eye = Somewhere();
        const Quaternionf rotation = Normalize(Quaternionf{Between(-0.2f, 0.2f), Between(-1, 1), 0, Between(-1, 1)});
        Matrix4x4f worldToCamera, projection;
        worldToCamera.SetTRInverse(eye, rotation);
        if (isOrthographic)
            projection.SetOrtho(-1, 1, -1, 1, 0.1f, 50);
        else
            projection.SetPerspective(70, 1.5f, 0.1f, 50);
        SceneCullingParameters parameters;
        parameters.worldToClipMatrix = projection * worldToCamera;
        parameters.cameraPosition = eye;
        parameters.cullingPlaneCount = 6;
        ExtractProjectionPlanes(parameters.worldToClipMatrix, std::span(parameters.cullingPlanes).first<6>());
        Occlusion::Camera camera;
        ASSERT_TRUE(SetupOcclusionCamera(parameters, camera));
        if (!Query(*data).QueryPortalVisibility(camera, visibility)) continue;

        for (const StaticObject& object : maze.objects) {
            const Vector3f at = ToVector(object.bounds.min);
            const bool isListed = std::ranges::binary_search(visibility.objects, int(object.userIndex));
            EXPECT_EQ(visibility.IsBoxVisible(object.bounds), isListed);
            const Vector3f from =
                isOrthographic ? at - RotateVector(rotation, {0, 0, worldToCamera.TransformPoint(at).z}) : eye;
            if (!camera.IsInsidePlanes(object.bounds))
                EXPECT_FALSE(isListed);
            else if (!IsBlocked(maze, from, at))
                EXPECT_TRUE(isListed) << "view " << view;
            else {
                ++blocked;
                culled += !isListed;
            }

            const Vector3f beyond = from + (at - from) * 5; // mostly outside the baked space
            const Box moving = ToOcclusionBox({beyond, {}});
            if (camera.IsInsidePlanes(moving) && !IsBlocked(maze, from, beyond)) {
                EXPECT_TRUE(visibility.IsBoxVisible(moving)) << "view " << view;
            }
        }
    }
    EXPECT_GT(blocked, 1000);
    EXPECT_GT(culled, blocked * 3 / 4);
}

TEST(Occlusion, DamagedDataIsRefusedOrSafeToQuery) {
    BakeInput input;
    input.viewVolume = {{-4, -4, -4}, {4, 4, 4}};
    input.occluders = {{{-4, -4, 1}, {0, 4, 2}}};
    input.gates = {{{{0, -4, 1}, {4, 4, 2}}, 1}};
    input.objects = {{{{0, 0, 3}, {1, 1, 3}}, 0}};
    const std::vector<uint8_t> whole = Bake(input).Save();
    Occlusion::Camera camera;
    camera.worldToClip[0] = camera.worldToClip[5] = camera.worldToClip[11] = 1;
    Visibility visibility;
    for (size_t i = 0; i < whole.size(); ++i) {
        EXPECT_FALSE(Data::Load(std::span(whole).first(i)));
        for (uint8_t damage : {0x01, 0x7F, 0xFF}) {
            std::vector<uint8_t> bytes = whole;
            bytes[i] ^= damage;
            if (const auto data = Data::Load(bytes)) Query(*data).QueryPortalVisibility(camera, visibility);
        }
    }
}
