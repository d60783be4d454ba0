#include "Runtime/Serialize/Stream/CopySerializedObject.h"
#include "Runtime/Serialize/Stream/ObjectTypeTree.h"
#include "Runtime/Transfer/ObjectBytes.h"

static bool HaveSameLayout(Object& source, Object& destination) {
    if (source.GetClassID() != destination.GetClassID()) return false;
    if (!source.HasInstanceDependentLayout(destination)) return true;
    TypeTree from, to;
    GenerateTypeTreeOfObject(source, from, kWithoutGameObjectLinks);
    GenerateTypeTreeOfObject(destination, to, kWithoutGameObjectLinks);
    return TypeTree::IsEqual(from, to);
}

void CopySerializedObject(Object& source, Object& destination) {
    if (!HaveSameLayout(source, destination)) return ReportError("Source and Destination Types do not match");
    SerializedBytes bytes;
    WriteObjectToVector(source, bytes, kWithoutGameObjectLinks);
    ReadObjectFromVector(destination, bytes, kWithoutGameObjectLinks);
    destination.AwakeAfterLoad(kAwakeCreated);
}
