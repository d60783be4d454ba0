/*
 * Measures how long it takes to get all world matrices after the root of a large hierarchy has
 * moved. The same tree is built twice, as Transforms and as a flat array of poses. The two sides
 * share the root's position, which the first advances and the second reuses, so they must run in
 * that order.
 */
#include "Benchmarks/Objects/Ratio.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Objects/Transform.h"

namespace {
constexpr int kCount = 100000, kChildren = 8;

struct Pose {
    int parent;
    Vector3f position, scale;
    Quaternionf rotation;
};
} // namespace

/// Moves the root of a big hierarchy, then reads every world matrix in the order of creation. The baseline turns a flat
/// array of poses into matrices and multiplies them with their parents'.
static void MovedHierarchy(benchmark::State& state) {
    EngineForBenchmark engine({RegisterObjects});
    std::vector<Transform*> transforms;
    std::vector<Pose> poses(kCount);
    std::vector<Matrix4x4f> matrices(kCount);
    for (int i = 0; i < kCount; ++i) {
        transforms.push_back(GameObject::Create("part")->GetTransform());
        const float f = float(i % 100) * 0.01f;
        // Objects 1 to 8 have parent 0, 9 to 16 have parent 1, and so on. A parent's index is
        // always below its child's, so one pass in order meets parents first.
        poses[i] = {i ? (i - 1) / kChildren : -1, {f, 1, 2}, {1, 1, 1}, Normalize(Quaternionf{f, 0.1f, 0, 1})};
        transforms[i]->SetLocalPoseAndScale(poses[i].position, poses[i].rotation, poses[i].scale);
        if (i) transforms[i]->SetParent(transforms[poses[i].parent], SetParentMode::KeepLocalPose);
    }
    float sum = 0, position = 0;
    CompareWith(
        state,
        [&] {
            // A new position in each iteration, so that the root really moves.
            transforms[0]->SetLocalPosition({++position, 0, 0});
            for (const Transform* transform : transforms) sum += transform->GetLocalToWorldMatrix().m[12];
        },
        [&] {
            poses[0].position = {position, 0, 0};
            for (int i = 0; i < kCount; ++i) {
                const Pose& pose = poses[i];
                matrices[i].SetTRS(pose.position, pose.rotation, pose.scale);
                // The parent's matrix is already in world space here. The result overwrites the
                // right-hand input, which the multiplication has to allow.
                if (pose.parent >= 0) MultiplyMatrices4x4(matrices[pose.parent], matrices[i], matrices[i]);
            }
            // Subtracts what the other side added, which keeps the sum small and the matrices in
            // use.
            for (const Matrix4x4f& matrix : matrices) sum -= matrix.m[12];
        });
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(MovedHierarchy)->UseManualTime()->Unit(benchmark::kMicrosecond);
