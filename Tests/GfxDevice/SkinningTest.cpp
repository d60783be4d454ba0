/*
 * Runs skinning jobs through a device, between BeginSkinning and EndSkinning, with a deform
 * function that writes one number in place of vertices. The results show whether each job got its
 * own data and destination, both with a job scheduler and without one.
 */
#include "Runtime/GfxDevice/Skinning/SkinningJobInfo.h"
#include "Tests/Support/TestGfxDevice.h"
#include <gtest/gtest.h>

/// A skinning job that only writes the number of its vertices.
static void* WriteCount(void* job) {
    auto& info = *static_cast<SkinningJobInfo*>(job);
    *static_cast<int*>(info.destinationVertices) = info.vertexCount;
    // A default Matrix4x4f is the identity, so a 1 here shows that the second bone's matrix
    // reached the job intact.
    EXPECT_EQ(info.skinMatrices[1].m[0], 1);
    return nullptr;
}

static SkinningJobInfo MakeJob(int vertexCount) {
    SkinningJobInfo job;
    job.deform = WriteCount;
    job.vertexCount = vertexCount;
    job.boneCount = 2;
    job.blendShapeCount = 3;
    job.AllocateBuffer();
    std::fill_n(job.skinMatrices, 2, Matrix4x4f());
    std::fill_n(job.blendShapeWeights, 3, 1.f);
    return job;
}

struct SkinningTest : testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(AnnouncedJobs, SkinningTest, testing::Values(0, 1, 20)); // while ten are run

TEST_P(SkinningTest, EachMeshIsSkinnedIntoItsOwnPlace) {
    CreateJobScheduler();
    TestGfxDevice device;
    int results[10] = {};
    for (int round = 0; round < 2; ++round) {
        device.BeginSkinning(GetParam());
        for (int i = 0; i < 10; ++i) {
            // Adding the round changes each expected number, so a result left over from the first
            // round can't pass in the second.
            SkinningJobInfo job = MakeJob(i + round);
            job.destinationVertices = &results[i];
            EXPECT_TRUE(device.SkinMesh(job, nullptr));
        }
        // The results may be read only after this call, as jobs can still be running on other
        // threads before it.
        device.EndSkinning();
        for (int i = 0; i < 10; ++i) EXPECT_EQ(results[i], i + round);
    }
    DestroyJobScheduler();
}

TEST(Skinning, WritesIntoTheFirstStreamOfABufferThatAllowsIt) {
    TestGfxDevice device; // without a job scheduler, jobs run at once
    VBO* buffer = device.CreateVBO();
    int vertex = 0;
    VertexBufferData data;
    data.streams[0] = {ChannelMask(kShaderChannelVertex), 0, 0, 4, 0};
    data.data = &vertex;
    data.vertexCount = 1;
    buffer->UpdateVertexData(data);

    device.BeginSkinning(2);
    EXPECT_FALSE(device.SkinMesh(MakeJob(1), buffer)) << "its vertices are static";
    buffer->SetVertexStreamMode(0, kStreamDynamicEachFrame);
    // The job has no destination of its own; the 77 read back below shows that SkinMesh pointed it
    // at the buffer's first stream.
    EXPECT_TRUE(device.SkinMesh(MakeJob(77), buffer));
    device.EndSkinning();
    MappedVertexStream stream;
    ASSERT_TRUE(buffer->MapVertexStream(stream, 0));
    EXPECT_EQ(*static_cast<int*>(stream.data), 77);
    device.DeleteVBO(buffer);
}
