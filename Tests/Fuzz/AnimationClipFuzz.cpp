// Whatever the bytes are, the clip that is read plays: on an Animation, and on the animators of a generic rig and of a
// human.
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/AnimationWorld.h"

// The world is built on the first call and then kept for all inputs, so each run has to remove
// what it adds.
static void StartEngine() { static AnimationWorld s_World; }

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    StartEngine();
    static const Rig s_Rig = MakeHumanoidRig();
    // Built once, on the first input. StartEngine has to come before, as the avatars are objects
    // that need a world to live in.
    static const PackedObject s_Avatars[] = {MakeAvatar("Generic", BuildGenericAvatar(s_Rig, "Hips")),
                                             MakeAvatar("Human", BuildHumanoidAvatar(s_Rig))};

    auto* clip = CreateObjectAsleep<AnimationClip>();
    ReadObjectFromVector(*clip, {data, size});
    // The clip is still asleep here, so its values are checked before waking or playing makes use
    // of them.
    clip->CheckConsistency();
    clip->AwakeAfterLoad(kAwakeFromFile);

    const PackedObject controller = MakeControllerOf(clip);
    Transform& scene = AnimationWorld::Place("Scene");
    AnimationWorld::AddAnimation(AnimationWorld::PlaceRigged(s_Rig, &scene), {clip}, {{"m_Animation", clip}});
    for (const PackedObject avatar : s_Avatars)
        AnimationWorld::AddAnimator(AnimationWorld::PlaceRigged(s_Rig, &scene), controller, {{"m_Avatar", avatar}});
    AnimationWorld::Step(0.375f, 4);

    // Users go before what they use: first the scene with its players, then the controller, then
    // the clip. Freeing at the end keeps objects from piling up over many inputs.
    DestroyObjectChecked(scene.GetGameObject());
    DeleteSingleObject(&AnimationWorld::Get<Object>(controller));
    DeleteSingleObject(clip);
    FreeDestroyedObjects();
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    StartEngine();
    const auto ramp = LinearCurve<float>({{0, 0}, {1, 1}});
    // This is half a turn about the y axis, from the identity to (0, 1, 0, 0).
    const auto turn = SmoothCurve<Quaternionf>({{0, {}}, {1, {0, 1, 0, 0}}});
    const AnimationEvent event{0.5f, "Step"};

    LegacyClipBuilder legacy(AnimationWrapMode::PingPong);
    legacy.Position("Hips", Slide(0, 1)).Rotation("Hips/Spine", turn).Event(event);
    legacy.Float("Hips", "GameObject", "m_IsActive", ramp).Float("", "Behaviour", "m_Enabled", ramp);

    MuscleClipBuilder muscles;
    muscles.Loop().Motion(Slide(0, 1), turn).Muscle(kinetra::HumanDoF(0), ramp).Position("Hips", Slide(2, 2));
    muscles.sampleRate = 4;
    muscles.Rotation("Hips/Spine", turn).Float("Hips", GameObject::kClassID, "m_IsActive", ramp);

    std::vector<FuzzSeed> seeds;
    // The elements of a braced list are evaluated from left to right, so the plain clip is built
    // before Compress changes the shared builder.
    for (const PackedObject clip : {legacy.Build("Plain"), legacy.Compress().Build("Compressed"),
                                    MakeAnimatorClip("Muscles", muscles, {event})}) {
        SerializedBytes bytes;
        WriteObjectToVector(AnimationWorld::Get<AnimationClip>(clip), bytes);
        seeds.push_back(ToSeed(bytes));
    }
    return seeds;
}
