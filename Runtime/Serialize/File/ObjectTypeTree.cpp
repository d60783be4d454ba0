#include "Runtime/Serialize/File/ObjectTypeTree.h"

void GenerateTypeTreeOfObject(Object& object, TypeTree& tree, uint32_t transferFlags) {
    tree.children.clear();
    const ClassInfo& info = *ClassRegistry::FindClassInfo(object.GetClassID());
    TypeTreeBuildTransfer transfer(tree, &object, info.size, transferFlags);
    transfer.BeginField("Base", info.name, &object, 0);
    object.TransferTypeTree(transfer);
    transfer.EndField();
}
