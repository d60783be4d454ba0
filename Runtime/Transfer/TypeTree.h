#pragma once
#include "Runtime/Core/Containers/LabeledString.h"
#include "Runtime/Core/Memory.h"
#include <memory>
#include <string_view>

/// Describes an object's stored form, one node per field in stored order, and where each field lies while the object
/// exists. See TypeTreeBuildTransfer.h.
struct TypeTree : Labeled<MemLabel::TypeTree> {
    Vector<std::unique_ptr<TypeTree>, MemLabel::TypeTree> children;
    TypeTree* father = nullptr;
    BasicLabeledString<MemLabel::TypeTree> type, name;
    int32_t byteSize = -1; // -1 when it varies
    int32_t index = -1;    // number of the node in the whole tree, parents before children
    bool isArray = false;  // its children are the size and an element
    int32_t version = 1;
    uint32_t metaFlags = 0;
    int32_t byteOffset = -1; // in the object; -1 for a field outside its memory
    void* data = nullptr;    // address of the field; null for temporaries

    TypeTree() = default;
    TypeTree(const TypeTree& other);
    TypeTree& operator=(const TypeTree& other);      // copies all but father, byteOffset and data
    TypeTree* FindNodeByPath(std::string_view path); // "m_Curve.Array.data", without the root's name; null if unknown
    static bool IsEqual(const TypeTree& a, const TypeTree& b); // true if each can read the other's data
};
