/*
 * Runs the animation runtime for one character directly on its data sets. The constructor lays out
 * one list of animated values shared by all clips, maps curves, parameters, layer masks and
 * skeleton nodes to slots in it, and then creates the memories and workspaces that depend on that
 * layout. Each step evaluates state machines and layers into the output's values, retargets, and
 * finishes with a global pose. The accessors find parameters and values by the CRC32 of their
 * names.
 */
#include "Tests/Support/RuntimeAnimator.h"
#include "Runtime/Core/Hash/CRC32.h"
#include <algorithm>

using namespace kinetra;

MotionPlan ClipLibrary::Add(const MuscleClipBuilder& clip) {
    m_Clips.push_back(clip.Build());
    // The number is the count after adding, so the first clip is 1, and BySlot finds clip n at
    // m_Clips[n - 1].
    return Play(int32_t(m_Clips.size()));
}

std::vector<const BuiltMuscleClip*> ClipLibrary::BySlot(const BuiltController& controller) const {
    // The pointers lead into m_Clips. It is a deque, so they stay valid when more clips are added,
    // but not after the library is gone.
    std::vector<const BuiltMuscleClip*> clips;
    for (const int32_t number : controller.clips)
        clips.push_back(size_t(number) <= m_Clips.size() ? &m_Clips[number - 1] : nullptr);
    return clips;
}

namespace {
// What one binding animates, and how many of the clip's curves it takes up.
struct BoundValue {
    ValueType type;
    uint32_t id;
    int curveCount;
};

BoundValue ValueOf(const GenericBinding& binding) {
    // Class 4 holds the poses of nodes, which are identified by path. Other values are identified
    // by attribute alone, so bindings of one type with the same attribute share a value, whatever
    // their paths.
    if (binding.classID == 4 && binding.attribute == 1) return {ValueType::Position, binding.path, 3};
    if (binding.classID == 4 && binding.attribute == 2) return {ValueType::Quaternion, binding.path, 4};
    if (binding.classID == 4) return {ValueType::Scale, binding.path, 3};
    // It gets no slot among the values, but its curve must be counted, or the numbers of all later
    // curves would be wrong.
    if (binding.customType == 8) return {ValueType::None, 0, 1}; // a muscle
    return {binding.isPPtrCurve ? ValueType::Int : ValueType::Float, binding.attribute, 1};
}

int32_t FindSlot(std::span<const ValueConstant> layout, ValueType type, uint32_t id) {
    for (const ValueConstant& value : layout)
        if (value.m_Type == type && value.m_ID == id) return int32_t(value.m_Index);
    return -1;
}

NodeValueIndices FindNodeSlots(const ValueArrayConstant& layout, uint32_t path) {
    return {FindSlot(layout.m_ValueArray, ValueType::Position, path),
            FindSlot(layout.m_ValueArray, ValueType::Quaternion, path),
            FindSlot(layout.m_ValueArray, ValueType::Scale, path)};
}
} // namespace

// Works in two passes, because the tables of each clip have an entry for every value that any of
// the clips animates. The layout must therefore be complete before the first table is made.
void RuntimeAnimator::BindClips(std::span<const BuiltMuscleClip* const> clips) {
    std::vector<ValueConstant> layout;
    std::map<ValueType, uint32_t> counts;
    for (const BuiltMuscleClip* clip : clips) {
        if (!clip) continue;
        for (const GenericBinding& binding : clip->genericBindings)
            if (const auto [type, id, _] = ValueOf(binding); type != ValueType::None && FindSlot(layout, type, id) < 0)
                layout.push_back({.m_ID = id, .m_Type = type, .m_Index = counts[type]++});
    }
    set->valuesConstant = CreateValueArrayConstant(ValueType::None, uint32_t(layout.size()), m_Heap);
    std::ranges::copy(layout, set->valuesConstant->m_ValueArray.begin());
    // The size of one reference in pptrCurveMapping, which is handed over below as plain bytes.
    set->intCurveStride = sizeof(PPtr<Object>);

    for (size_t i = 0; i < clips.size(); ++i) {
        // A null clip is passed over but keeps its slot, so that the others still match the
        // controller's numbering.
        if (!clips[i]) continue;
        std::map<ValueType, int16_t*> indices;
        // -1 stays where this clip has no curve for the value.
        for (const auto& [type, count] : counts) std::fill_n(indices[type] = New<int16_t>(m_Heap, count), count, -1);
        int curve = 0;
        for (const GenericBinding& binding : clips[i]->genericBindings) {
            const auto [type, id, curveCount] = ValueOf(binding);
            if (type != ValueType::None) indices[type][FindSlot(layout, type, id)] = int16_t(curve);
            // A position, a rotation and a float start at curves 0, 3 and 7.
            curve += curveCount;
        }
        // A type that no clip animates has no table, and indices[] gives a null pointer for it.
        set->clips[i] = {.constant = clips[i]->constant.Get(),
                         .clipID = int32_t(i),
                         .bindings = {indices[ValueType::Position], indices[ValueType::Quaternion],
                                      indices[ValueType::Scale], indices[ValueType::Float], indices[ValueType::Int],
                                      std::as_bytes(std::span(clips[i]->pptrCurveMapping))}};
    }
}

void RuntimeAnimator::BindLayersAndParameters() {
    const ValueArrayConstant& layout = *set->valuesConstant;
    // Links a parameter to the animated value with the same id, so that a clip's curve can drive a
    // parameter of its name.
    for (uint32_t i = 0; i < set->additionalCount; ++i)
        set->additionalIndexArray[i] = FindValueIndex(&layout, controller.Parameters().m_ValueArray[i].m_ID);

    for (uint32_t i = 0; i < set->layerCount; ++i) {
        const SkeletonMask* paths = controller.Layer(i).m_SkeletonMask.Get();
        if (IsEmpty(paths)) continue;
        ValueArrayMask& mask = *(set->layerMasks[i] = CreateValueArrayMask(layout, m_Heap));
        // The mask names only paths, and floats have none here, so all of them pass.
        std::ranges::fill(mask.Floats(), true);
        for (const SkeletonMaskElement& path : paths->m_Data) {
            const NodeValueIndices slots = FindNodeSlots(layout, path.m_PathHash);
            // A slot is -1 where no clip animates that part of the node.
            if (slots.position >= 0) mask.m_PositionValues[slots.position] = true;
            if (slots.rotation >= 0) mask.m_QuaternionValues[slots.rotation] = true;
            if (slots.scale >= 0) mask.m_ScaleValues[slots.scale] = true;
        }
    }
}

void RuntimeAnimator::BindSkeleton() {
    if (!valueSet->nodeIndices) return;
    const Skeleton& skeleton = *avatar->m_AvatarSkeleton;
    for (uint32_t i = 0; i < skeleton.m_Count; ++i)
        valueSet->nodeIndices[i] = FindNodeSlots(*valueSet->valuesConstant, skeleton.m_ID[i]);
    // Needs the slots found above, through which the rest pose becomes the default values.
    ValuesFromSkeletonPose(skeleton, *avatar->m_AvatarSkeletonPose, valueSet->nodeIndices, *valueSet->defaultValues);
}

RuntimeAnimator::RuntimeAnimator(const ControllerConstant& controllerConstant,
                                 std::span<const BuiltMuscleClip* const> clipsBySlot,
                                 const AvatarConstant* avatarConstant)
    : controller(controllerConstant),
      avatar(avatarConstant) {
    // The functions below take the avatar by reference, so a null one must be replaced first.
    if (!avatar) avatar = &m_NoAvatar;
    set = CreateAnimationSet(controller, uint32_t(clipsBySlot.size()), m_Heap);
    BindClips(clipsBySlot);
    BindLayersAndParameters();
    // Sized by the number of values, which is known only after BindClips.
    valueSet = CreateAnimatorValueSet(controller, *set, set->valuesConstant->m_ValueArray.size(), *avatar, m_Heap);
    BindSkeleton();

    const ValueArrayConstant& values = *valueSet->valuesConstant;
    setMemory = CreateAnimationSetMemory(*set, false, m_Heap);
    memory = CreateAvatarMemory(*avatar, m_Heap);
    memory->m_ControllerMemory = CreateControllerMemory(controller, *avatar, values, m_Heap);
    input = CreateAvatarInput(*avatar, m_Heap);
    // One entry for each layer, as Goto writes them by layer index.
    input->gotoStates = New<GotoStateInfo>(m_Heap, controller.m_LayerCount);
    workspace = CreateAvatarWorkspace(*avatar, m_Heap);
    workspace->controllerWorkspace = CreateControllerWorkspace(controller, *avatar, *set, values, m_Heap);
    output = CreateAvatarOutput(*avatar, /*hasTransformHierarchy*/ false, m_Heap);
    output->dynamicValues = CreateValueArray(values, m_Heap);
}

RuntimeAnimator::~RuntimeAnimator() {
    DestroyAvatarOutput(output, m_Heap);
    // Inner blocks go before the structures that point to them, because the pointers are read from
    // those structures.
    DestroyControllerWorkspace(workspace->controllerWorkspace, m_Heap);
    DestroyAvatarWorkspace(workspace, m_Heap);
    DestroyAvatarInput(input, m_Heap);
    DestroyControllerMemory(memory->m_ControllerMemory.Get(), m_Heap);
    DeallocateBlob(memory, m_Heap);
    DestroyAnimationSetMemory(setMemory, m_Heap);
    DestroyAnimatorValueSet(valueSet, m_Heap);
    DestroyAnimationSet(set, m_Heap);
}

void RuntimeAnimator::Evaluate(float deltaTime) {
    input->deltaTime = deltaTime;
    EvaluateStateMachines(Data(), controller, *set);
    EvaluateLayers(Data(), *valueSet, *setMemory);
    IntegrateRootMotion(Data());
}

void RuntimeAnimator::Retarget() { EvaluateRetarget(Data(), controller); }

void RuntimeAnimator::FinishPose() {
    EvaluateIK(Data());
    EvaluateSkeletonOutput(Data());
    // A step of no time doesn't count as the first, so the next one still does.
    if (input->deltaTime != 0) memory->m_FirstEval = false;
    // Float and Local read the dynamic values and work without this pose; Global needs it.
    if (!output->skeletonPose) return;

    SkeletonPose& pose = *output->skeletonPose;
    SkeletonPoseFromValues(*avatar->m_AvatarSkeleton, *avatar->m_AvatarSkeletonPose, *output->dynamicValues,
                           valueSet->nodeIndices, pose,
                           avatar->HasHuman() ? avatar->m_HumanSkeletonReverseIndexArray.data() : nullptr, 1);
    // The root gets the avatar's own placement. This must happen before the global poses are
    // computed, since they build on the root.
    pose.m_X[0] = memory->m_AvatarX;
    // Turns the pose from local to global in place, which is why Local reads the animated values
    // instead.
    SkeletonPoseComputeGlobal(*avatar->m_AvatarSkeleton, pose, pose);
}

void RuntimeAnimator::Step(float deltaTime) {
    Evaluate(deltaTime);
    Retarget();
    FinishPose();
}

uint32_t RuntimeAnimator::SlotOfParameter(std::string_view name) const {
    // The controller must have a parameter of this name. The index counts within the parameter's
    // type, so the name must be used with the accessor of that type.
    return FindValue(&controller.Parameters(), CRC32Name(name))->m_Index;
}
float& RuntimeAnimator::FloatParameter(std::string_view name) {
    return memory->m_ControllerMemory->m_Values->m_FloatValues[SlotOfParameter(name)];
}
int32_t& RuntimeAnimator::IntParameter(std::string_view name) {
    return memory->m_ControllerMemory->m_Values->m_IntValues[SlotOfParameter(name)];
}
bool& RuntimeAnimator::BoolParameter(std::string_view name) {
    return memory->m_ControllerMemory->m_Values->m_BoolValues[SlotOfParameter(name)];
}

void RuntimeAnimator::Goto(uint32_t layer, std::string_view state, float normalizedTime, float duration) {
    input->gotoStates[layer] = {CRC32Name(state), normalizedTime, duration};
    // The request is stored by layer, but the flag belongs to the state machine, which has its own
    // index.
    Machine(controller.Layer(layer).m_StateMachineIndex).m_ActiveGotoState = true;
}

StateMachineMemory& RuntimeAnimator::Machine(uint32_t index) const {
    return *memory->m_ControllerMemory->m_StateMachineMemory[index];
}

float RuntimeAnimator::Float(std::string_view attribute) const {
    return output->dynamicValues->m_FloatValues[FindValue(valueSet->valuesConstant, CRC32Name(attribute))->m_Index];
}

xform RuntimeAnimator::Local(std::string_view path) const {
    return NodeFromValues(*output->dynamicValues, FindNodeSlots(*valueSet->valuesConstant, CRC32Name(path)), xform());
}

const xform& RuntimeAnimator::Global(HumanBone bone) const {
    // Goes from the bone to a node of the human skeleton, and from there to a node of the avatar's
    // skeleton. Valid after FinishPose.
    return output->skeletonPose->m_X[avatar->m_HumanSkeletonIndexArray[avatar->m_Human->NodeOf(bone)]];
}
