#include "Runtime/Serialize/Stream/ObjectTypeTree.h"
#include "Runtime/Transfer/TypeTreeBuildTransfer.h"

void GenerateTypeTreeOfObject(Object& object, TypeTree& tree, uint32_t transferFlags) {
    const ClassInfo& info = *ClassRegistry::FindClassInfo(object.GetClassID());
    tree = TypeTree();
    TypeTreeBuildTransfer transfer(tree, &object, info.size, transferFlags);
    transfer.BeginField("Base", info.name, &object, 0);
    object.TransferTypeTree(transfer);
    transfer.EndField();
}
