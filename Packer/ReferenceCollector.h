#pragma once
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Transfer/PointerRemapTransfer.h"
#include <vector>

/// Lists the objects that an object refers to.
struct ReferenceCollector final : GenerateIDFunctor {
    InstanceID GenerateInstanceID(InstanceID id, uint32_t) override { return found.emplace_back(id); }
    void Visit(Object& object) { object.TransferReferences(transfer); }
    std::vector<InstanceID> found;

private:
    PointerRemapTransfer transfer{*this, false};
};
