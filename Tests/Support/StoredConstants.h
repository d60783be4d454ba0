#pragma once
#include "Packer/Animation/Rig.h"
#include "Runtime/Transfer/MemoryCache.h"
#include "Tests/Support/RuntimeAnimator.h"

// The animation runtime's constants as files hold them, and examples that use every part of them.

template <class T> SerializedBytes WriteConstant(kinetra::OwnedConstant<T>& constant) {
    SerializedBytes bytes;
    MemoryCacheWriter cache(bytes);
    StreamWriteTransfer transfer(cache);
    constant.Transfer(transfer, "size", "constant");
    transfer.FinishWriting();
    return bytes;
}

template <class T> kinetra::OwnedConstant<T> ReadConstant(std::span<const uint8_t> bytes) {
    kinetra::OwnedConstant<T> constant;
    MemoryCacheReader cache(bytes);
    StreamReadTransfer transfer(cache, 0, bytes.size());
    constant.Transfer(transfer, "size", "constant");
    return constant;
}

/// A controller with every kind of blend, layer and condition, whose clips move both a human and the crane's bones.
struct ExampleAnimation {
    ExampleAnimation();

    BuiltAvatar human, crane; // the crane has a root-motion bone
    ClipLibrary library;
    BuiltController controller;
    std::vector<const BuiltMuscleClip*> clips;
};

/// Runs every stage for a few frames, with changing parameters and IK weights.
void PlayEverything(const kinetra::ControllerConstant& controller, std::span<const BuiltMuscleClip* const> clips,
                    const kinetra::AvatarConstant& avatar);
void PlayEverything(RuntimeAnimator& animator);

// Read stored bytes, valid or not, and play them if they pass the check. Return false if they don't.
bool TryStoredController(std::span<const uint8_t> bytes, const ExampleAnimation& example);
bool TryStoredAvatar(std::span<const uint8_t> bytes, const ExampleAnimation& example);
