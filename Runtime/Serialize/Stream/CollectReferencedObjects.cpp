#include "Runtime/Serialize/Stream/CollectReferencedObjects.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Transfer/PointerRemapTransfer.h"

namespace {
/// Keeps a list of what is still to be walked: hierarchies may be too deep for the stack.
struct IDCollectorFunctor final : GenerateIDFunctor {
    explicit IDCollectorFunctor(std::set<InstanceID>& collected) : objects(collected) {}
    InstanceID GenerateInstanceID(InstanceID id, uint32_t metaFlags) override {
        if (id && metaFlags & kStrongReference && !objects.count(id)) open.push_back(id);
        return id;
    }
    std::set<InstanceID>& objects;
    Vector<InstanceID> open;
};
} // namespace

void CollectReferencedObjects(Object& object, std::set<InstanceID>& objects) {
    IDCollectorFunctor functor(objects);
    PointerRemapTransfer transfer(functor, false);
    functor.GenerateInstanceID(object.GetInstanceID(), kStrongReference);
    while (!functor.open.empty()) {
        const InstanceID id = functor.open.back();
        functor.open.pop_back();
        Object* found = PPtrToObject(id);
        if (found && objects.insert(id).second) found->TransferReferences(transfer);
    }
}
