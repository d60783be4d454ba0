/*
 * Checks how the animation system's constants and records are allocated, stored and checked for
 * faults. An example controller, its clips and two avatars are used as built, after a trip through
 * a stream, or as one packed block of bytes, and comparing bytes or final poses shows that these
 * routes agree. Other tests make single allocations fail, or damage good data and expect FindFault
 * or the loading code to refuse it. FindFault returns null for a valid constant and a text
 * otherwise.
 */
#include "Runtime/Core/Log/Console.h"
#include "Runtime/Kinetra/Values/PredefinedIDs.h"
#include "Runtime/Transfer/PackedBlobTransfer.h"
#include "Runtime/Transfer/TypeTree.h"
#include "Runtime/Transfer/TypeTreeBuildTransfer.h"
#include "Tests/Kinetra/Support.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/EachDamage.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/StoredConstants.h"
#include <set>

namespace {

TEST(KinetraAllocators, ChainBumpsUntilTheWorstPaddingNoLongerFits) {
    memory::ChainedAllocator chain(64);
    const auto take = [&](size_t size, size_t alignment) {
        return static_cast<char*>(chain.Allocate(size, alignment));
    };
    char* first = take(1, 1);
    // The first byte is at 0, so the next place aligned to 16 is 16, and this request ends at 32
    // of 64.
    EXPECT_EQ(take(16, 16), first + 16);
    // The 32 bytes left would fit at once, but the chain counts the worst padding for an alignment
    // of 4, which makes 32 + 3 = 35. So it goes on to a new block.
    char* exactFit = take(32, 4);
    EXPECT_NE(exactFit, first + 32);
    // With an alignment of 1 no padding is counted, so the 32 bytes fill the rest of that block
    // exactly.
    EXPECT_EQ(take(32, 1), exactFit + 32);
    // A request larger than a block must still get all its memory; writing to it would show an
    // overrun under a memory checker.
    memset(take(1000, 16), 0, 1000);

    chain.Release();
    // Makes room for both requests below in one block: 400 + 100 = 500.
    chain.Reserve(500);
    first = take(400, 1);
    memory::ChainedAllocator moved = std::move(chain);
    // The moved chain goes on in the block it took over, right behind the first 400 bytes.
    EXPECT_EQ(moved.Allocate(100, 1), first + 400);
}

TEST(KinetraAllocators, InPlaceStopsAtTheEndOfItsBuffer) {
    // The buffer itself is aligned to 16, so that an aligned address is also an aligned offset.
    alignas(16) std::byte buffer[32];
    memory::InPlaceAllocator inPlace(buffer);
    EXPECT_EQ(inPlace.Allocate(3, 1), buffer);
    // After 3 bytes the next aligned place is 16, and 16 + 17 = 33 is one too many. A failed
    // request uses up nothing, so the 16 bytes below still fit.
    EXPECT_EQ(inPlace.Allocate(17, 16), nullptr);
    EXPECT_EQ(inPlace.Allocate(16, 16), buffer + 16);
    EXPECT_EQ(inPlace.Allocate(1, 1), nullptr);
}

/// Fails one chosen request, and tracks the blocks that have not been freed.
struct FailingAllocator final : Allocator {
    explicit FailingAllocator(int failAt) : untilFailure(failAt) {}
    // Counts down with each request and fails the one that finds 0. After that the count is
    // negative, so later requests succeed, and a negative count tells that the failure took place.
    void* Allocate(size_t size, size_t alignment) override {
        return untilFailure-- == 0 ? nullptr : *live.insert(heap.Allocate(size, alignment)).first;
    }
    void Deallocate(void* block) override {
        // Fails for a block that is freed twice or didn't come from here, and also for null.
        EXPECT_EQ(live.erase(block), 1u);
        heap.Deallocate(block);
    }
    int untilFailure;
    std::set<void*> live;
    memory::KinetraAllocator heap;
};

// Fails the first request, then the second, and so on, until creation gets through. If a record
// needs 3 requests, the runs 0 to 2 must give null, and run 3 gives the record and ends the loop.
void ExpectCleanFailures(auto create, auto destroy) {
    for (int failAt = 0;; ++failAt) {
        FailingAllocator allocator(failAt);
        auto* record = create(allocator);
        // Null is expected exactly when a request failed, so a failure that creation overlooks is
        // caught as well.
        EXPECT_EQ(record == nullptr, allocator.untilFailure < 0);
        // Also called with null after a failed creation, which the destroy functions have to
        // accept.
        destroy(record, allocator);
        EXPECT_TRUE(allocator.live.empty()) << "when request " << failAt << " fails";
        if (record) return;
    }
}

TEST(KinetraRecords, CreationGivesNullAndFreesAllWhicheverAllocationFails) {
    const ExampleAnimation example;
    const ControllerConstant& c = *example.controller.constant;
    // The crane has no human part, so the two avatars lead creation through different sets of
    // allocations.
    for (const AvatarConstant* avatar : {example.human.constant.Get(), example.crane.constant.Get()}) {
        // Creating the records below needs an animation set and its values, which come from this
        // complete animator.
        const RuntimeAnimator bound(c, example.clips, avatar);
        const AnimationSet& set = *bound.set;
        const ValueArrayConstant& values = *set.valuesConstant;
        const AvatarParts parts{.skeleton = avatar->m_AvatarSkeleton.Get(), .human = avatar->m_Human.Get()};
        using A = Allocator&;
        ExpectCleanFailures([&](A a) { return CreateAvatarConstant(parts, a); }, DestroyAvatarConstant);
        ExpectCleanFailures([&](A a) { return CreateAnimationSet(c, 3, a); }, DestroyAnimationSet);
        ExpectCleanFailures([&](A a) { return CreateAnimationSetMemory(set, true, a); }, DestroyAnimationSetMemory);
        ExpectCleanFailures([&](A a) { return CreateAnimatorValueSet(c, set, 3, *avatar, a); },
                            DestroyAnimatorValueSet);
        ExpectCleanFailures([&](A a) { return CreateAvatarWorkspace(*avatar, a); }, DestroyAvatarWorkspace);
        ExpectCleanFailures([&](A a) { return CreateAvatarOutput(*avatar, false, a); }, DestroyAvatarOutput);
        ExpectCleanFailures([&](A a) { return CreateControllerMemory(c, *avatar, values, a); },
                            DestroyControllerMemory);
        ExpectCleanFailures([&](A a) { return CreateControllerWorkspace(c, *avatar, set, values, a); },
                            DestroyControllerWorkspace);
    }
}

TEST(KinetraRecords, EvaluationAllocatesNothing) {
    const ExampleAnimation example;
    for (const BuiltAvatar* avatar : {&example.human, &example.crane}) {
        // Creating the animator may allocate, so the count is taken after it. From then on playing
        // may not add a single allocation.
        RuntimeAnimator animator(*example.controller.constant, example.clips, avatar->constant.Get());
        const long before = CountAllocations();
        PlayEverything(animator);
        EXPECT_EQ(CountAllocations(), before);
    }
}

// Plays everything with a new animator, so no state is left from an earlier run. The pose is
// copied because the animator's output goes away with it.
std::vector<xform> FinalPose(const ControllerConstant& controller, std::span<const BuiltMuscleClip* const> clips,
                             const AvatarConstant& avatar) {
    RuntimeAnimator animator(controller, clips, &avatar);
    PlayEverything(animator);
    return {animator.output->skeletonPose->m_X.begin(), animator.output->skeletonPose->m_X.end()};
}

// Packs a constant into one block of bytes and returns a copy at another address. The first block
// is overwritten, so a pointer that still led into it would find garbage; the copy works only if
// its links hold wherever the bytes lie.
template <class T> SerializedBytes PackAndCopy(T& constant) {
    SerializedBytes packed;
    PackedBlobTransfer(packed).Transfer(constant, "Base");
    SerializedBytes copy = packed;
    std::ranges::fill(packed, 0xCD);
    return copy;
}

TEST(KinetraConstants, PlayTheSameAfterAStreamAndAfterAByteCopy) {
    ExampleAnimation example;
    // A deque, because loadedClips points to its elements and they must stay in place while more
    // are added.
    std::deque<BuiltMuscleClip> loaded;
    std::vector<const BuiltMuscleClip*> loadedClips;
    for (const BuiltMuscleClip* clip : example.clips) {
        const SerializedBytes bytes = WriteConstant(const_cast<BuiltMuscleClip*>(clip)->constant);
        loaded.push_back({ReadConstant<ClipMuscleConstant>(bytes), clip->genericBindings, clip->pptrCurveMapping});
        // Writing what was read must give the same bytes, so nothing is lost or changed on the
        // way.
        EXPECT_EQ(WriteConstant(loaded.back().constant), bytes);
        EXPECT_STREQ(FindFault(*loaded.back().constant), nullptr);
        loadedClips.push_back(&loaded.back());
    }

    for (BuiltAvatar* built : {&example.human, &example.crane}) {
        // Poses are compared with ==, which also shows that there is no NaN in them.
        const auto expected = FinalPose(*example.controller.constant, example.clips, *built->constant);

        // First route: controller, avatar and clips have all been written to a stream and read
        // back.
        const auto controller = ReadConstant<ControllerConstant>(WriteConstant(example.controller.constant));
        const auto avatar = ReadConstant<AvatarConstant>(WriteConstant(built->constant));
        EXPECT_TRUE(avatar->m_Human);
        // The crane has an m_Human too, so the pointer doesn't tell whether there is a human;
        // HasHuman does.
        EXPECT_EQ(avatar->HasHuman(), built == &example.human);
        EXPECT_TRUE(FinalPose(*controller, loadedClips, *avatar) == expected);

        // Second route: the copied bytes are used in place. The constant lies at the start of its
        // block, and both vectors have to live until the pose is computed.
        const SerializedBytes controllerBlob = PackAndCopy(*controller), avatarBlob = PackAndCopy(*avatar);
        EXPECT_TRUE(FinalPose(*reinterpret_cast<const ControllerConstant*>(controllerBlob.data()), example.clips,
                              *reinterpret_cast<const AvatarConstant*>(avatarBlob.data())) == expected);
    }
}

TEST(KinetraConstants, DefaultsAreStoredWholeAndStayValid) {
    // The sizes are added up by hand, so that a field which is dropped or added shows up. A hand
    // takes 48 + 25 * 4 = 148 bytes.
    constexpr size_t kWord = 4, kXForm = 48, kHand = kXForm + (1 + 20 + 4) * kWord;
    // Comes to 816 bytes: 84 before the four goals of 56 each, then two hands of 148 and 53 words.
    constexpr size_t kPose = kXForm + 32 + kWord + 4 * (kXForm + 8) + 2 * kHand + (1 + 52) * kWord;
    OwnedConstant<ClipMuscleConstant> clip;
    const SerializedBytes bytes = WriteConstant(clip);
    // 4 + 816 + 240 + 16 + 604 + 12 = 1692 bytes, even though nothing in the clip was set.
    EXPECT_EQ(bytes.size(), kWord + kPose + 5 * kXForm + 16 + (9 + 6 + 1 + 134 + 1) * kWord + 12);
    EXPECT_STREQ(FindFault(*ReadConstant<ClipMuscleConstant>(bytes)), nullptr);

    const ExampleAnimation example;
    OwnedConstant<ControllerConstant> controller;
    OwnedConstant<AvatarConstant> avatar;
    // A controller and an avatar with nothing in them must be accepted as well, and not only
    // well-filled ones.
    EXPECT_TRUE(TryStoredController(WriteConstant(controller), example));
    EXPECT_TRUE(TryStoredAvatar(WriteConstant(avatar), example));
}

TEST(KinetraConstants, TypeTreeHasTheStoredNames) {
    ControllerConstant controller;
    TypeTree tree;
    TypeTreeBuildTransfer(tree, &controller, sizeof controller).Transfer(controller, "m_Controller");
    // An array of pointers adds "Array.data" for the element and another "data" for what it points
    // to.
    const std::string node = "m_StateMachineArray.Array.data.data.m_StateConstantArray.Array.data.data."
                             "m_BlendTreeConstantArray.Array.data.data.m_NodeArray.Array.data.data";
    EXPECT_EQ(tree.FindNodeByPath(node)->version, 2);
    EXPECT_EQ(tree.FindNodeByPath(node + ".m_BlendType")->type, "unsigned int");
    EXPECT_EQ(tree.FindNodeByPath(node + ".m_ChildIndices")->type, "vector");
    EXPECT_EQ(tree.FindNodeByPath(node + ".m_Blend1dData.data")->type, "Blend2dDataConstant");
    // The "(int&)" is part of the stored name, so the path has to spell it out.
    EXPECT_EQ(tree.FindNodeByPath("m_LayerArray.Array.data.data.(int&)m_LayerBlendingMode")->type, "int");
}

TEST(KinetraConstants, NamesAreFoundByTheirHashes) {
    EXPECT_EQ(GetPredefinedID(kGravityWeightID), CRC32Name("GravityWeight"));
    // Only the hash is passed on, so a name has to match to the letter. One that belongs to no
    // slot gives -1.
    EXPECT_EQ(FindMuscleCurveSlot(CRC32Name("LeftFootT.x")), 14);
    EXPECT_EQ(FindMuscleCurveSlot(CRC32Name("RightHandQ.w")), 41);
    EXPECT_EQ(FindMuscleCurveSlot(CRC32Name("Right Hand In-Out")), 93);
    EXPECT_EQ(FindMuscleCurveSlot(CRC32Name("RightHand.Little.3 Stretched")), 133);
    EXPECT_EQ(FindMuscleCurveSlot(CRC32Name("Tail")), -1);
}

// ---- broken input

TEST(KinetraFaults, DamagedControllersAndAvatarsAreRefusedOrPlay) {
    ExampleAnimation example;
    SetConsoleLogHook([](ConsoleLine, const char*, va_list) { return 0; }); // thousands of reports
    const auto tryDamages = [&](const SerializedBytes& good, auto tryStored) {
        // The undamaged bytes must be accepted first, or the refusals below would prove nothing.
        EXPECT_TRUE(tryStored(good, example));
        constexpr int kStride = 13; // the fuzz targets try every damage
        int tried = 0, refused = 0;
        // Takes the damages 0, 13, 26 and so on. Both answers are allowed for a single damage, as
        // some leave valid data, but at least one has to be refused.
        ForEachDamage(good, [&](const uint8_t* data, size_t size) {
            if (tried++ % kStride == 0) refused += !tryStored({data, size}, example);
        });
        EXPECT_GT(refused, 0);
    };
    tryDamages(WriteConstant(example.controller.constant), TryStoredController);
    tryDamages(WriteConstant(example.human.constant), TryStoredAvatar);
    tryDamages(WriteConstant(example.crane.constant), TryStoredAvatar);
    // Takes away the reports that the damages have piled up.
    TakeReports();
}

template <class T> void ExpectFaults(OwnedConstant<T>& good, std::initializer_list<void (*)(T&)> damages) {
    // The good constant is written once and read anew for each damage, so the damages don't add up
    // and the original stays whole.
    const SerializedBytes bytes = WriteConstant(good);
    int index = 0;
    for (const auto damage : damages) {
        const auto constant = ReadConstant<T>(bytes);
        damage(*constant);
        // The type and the index tell which of the lambdas went unnoticed.
        EXPECT_NE(FindFault(*constant), nullptr) << T::kTypeName << " " << index;
        ++index;
    }
}

StateConstant& FirstState(ControllerConstant& c) { return *c.StateMachine(0).m_StateConstantArray[0]; }
BlendTreeNodeConstant& TreeNode(ControllerConstant& c, int node) { return *FirstState(c).TreeOf(0)->m_NodeArray[node]; }

TEST(KinetraFaults, EachStoredIndexAndCountIsChecked) {
    ExampleAnimation example;
    // Each lambda breaks one thing: an index just past its array, a count that no longer fits its
    // neighbours, or a child that comes before its node in the tree, which could make the tree run
    // in a circle.
    ExpectFaults<ControllerConstant>(
        example.controller.constant,
        {[](auto& c) { c.m_LayerArray[0]->m_StateMachineIndex = 2; },
         [](auto& c) { c.m_LayerArray[1]->m_StateMachineMotionSetIndex = 2; },
         [](auto& c) { c.m_StateMachineArray[0]->m_DefaultState = 2; },
         [](auto& c) { c.m_Values->m_ValueArray[3].m_Index = 1; }, [](auto& c) { c.m_DefaultValues->m_FloatCount = 2; },
         [](auto& c) { FirstState(c).m_TransitionConstantArray[0]->m_DestinationState = 2; },
         [](auto& c) { FirstState(c).m_BlendTreeConstantIndexArray[1] = 1; },
         [](auto& c) { TreeNode(c, 1).m_ChildIndices[0] = 0; }, [](auto& c) { TreeNode(c, 0).m_ChildIndices[0] = 2; },
         [](auto& c) { TreeNode(c, 0).m_Blend1dData->m_ChildThresholdArray.count = 2; },
         [](auto& c) { TreeNode(c, 2).m_Blend2dData->m_ChildPairVectorArray.count = 8; },
         [](auto& c) { TreeNode(c, 3).m_Blend2dData->m_ChildNeighborListArray[0].m_NeighborArray[0] = 3; }});

    // A node may not be its own parent, as walking up to the root would not end. For the head even
    // -1 is a fault, so a human can't be without one.
    ExpectFaults<AvatarConstant>(example.human.constant,
                                 {[](auto& a) { a.m_AvatarSkeleton->m_Node[2].m_ParentId = 2; },
                                  [](auto& a) { a.m_AvatarSkeletonPose->m_X.count--; },
                                  [](auto& a) { a.m_Human->m_Skeleton->m_Node[2].m_AxesId = 99; },
                                  [](auto& a) { a.m_Human->m_Skeleton->m_Node[2].m_AxesId = -1; },
                                  [](auto& a) { a.m_Human->m_HumanBoneIndex[kHead] = -1; },
                                  [](auto& a) { a.m_Human->m_HumanBoneIndex[kJaw] = 99; },
                                  [](auto& a) { a.m_Human->m_LeftHand->m_HandBoneIndex[0] = 99; },
                                  [](auto& a) { a.m_HumanSkeletonIndexArray[1] = 99; },
                                  [](auto& a) { a.m_RootMotionBoneIndex = 99; }});

    // The example's clips are const, but only the copies that ExpectFaults reads back are damaged.
    // The last lambda uses the number of curves as an index, which is the first one past the end.
    ExpectFaults<ClipMuscleConstant>(
        const_cast<BuiltMuscleClip*>(example.clips[0])->constant,
        {[](auto& c) { c.m_Clip->m_StreamedClip.data.count--; },
         [](auto& c) { c.m_Clip->m_StreamedClip.data[1] = ~0u; },
         [](auto& c) { c.m_Clip->m_StreamedClip.data[2] = 99; }, [](auto& c) { c.m_Clip->m_DenseClip.m_FrameCount++; },
         [](auto& c) { c.m_Clip->m_DenseClip.m_FrameCount = -1; }, [](auto& c) { c.m_ValueArrayDelta.count--; },
         [](auto& c) { c.m_IndexArray[5] = int32_t(ClipCurveCount(c)); }});
}

TEST(KinetraFaults, HumanIndexArraysOfTheWrongSizeAreRebuilt) {
    ExampleAnimation example;
    const SerializedBytes good = WriteConstant(example.human.constant);
    example.human.constant->m_HumanSkeletonReverseIndexArray.count = 0;
    // The new array comes from the constant's own allocator, like the rest of its data.
    EXPECT_TRUE(RepairHumanIndexArrays(*example.human.constant, example.human.constant.GetAllocator()));
    // Equal bytes show that the array was worked out again with its old content and not just given
    // the right size.
    EXPECT_EQ(WriteConstant(example.human.constant), good);
}

TEST(KinetraBuilders, ReportNamesThatAreMissing) {
    // One transition leads to a state that doesn't exist, the other waits for a parameter that
    // doesn't. Both are reported, and the controller that comes out is still valid.
    const BuiltController built =
        BuildController({.layers = {{.states = {{.name = "A", .transitions = {{"B"}, {"A", {If("Go")}}}}}}}});
    EXPECT_STREQ(FindFault(*built.constant), nullptr);
    // A rig of hips alone can't become a humanoid, so here there is no constant at all.
    EXPECT_FALSE(BuildHumanoidAvatar({{"Hips", {}}}).constant);
    // The reports come in the order of the builds, so the two of the controller are before that of
    // the avatar.
    EXPECT_EQ(TakeReports(), (std::vector<std::string>{"The layer \"Base Layer\" has no state \"B\".",
                                                       "The controller has no parameter \"Go\".",
                                                       "A humanoid's rig needs a bone named \"LeftUpperLeg\"."}));
}

} // namespace
