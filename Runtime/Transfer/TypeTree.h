#pragma once
#include "Runtime/Core/Containers/LabeledString.h"
#include "Runtime/Core/Memory.h"
#include <memory>
#include <string_view>

/// What an object's stored form looks like, and where each field lies while the object lives: a node a field, in stored
/// order. See TypeTreeBuildTransfer.h.
struct TypeTree : Labeled<MemLabel::TypeTree> {
    Vector<std::unique_ptr<TypeTree>, MemLabel::TypeTree> children;
    TypeTree* father = nullptr;
    BasicLabeledString<MemLabel::TypeTree> type, name;
    int32_t byteSize = -1; // -1 when it varies
    int32_t index = -1;    // in the whole tree, parents before children
    bool isArray = false;  // its children are the size and an element
    int32_t version = 1;
    uint32_t metaFlags = 0;
    int32_t byteOffset = -1; // in the object, when the field lies there
    void* data = nullptr;    // the field itself, for fields that outlive the description

    TypeTree() = default;
    TypeTree(const TypeTree& other);
    TypeTree& operator=(const TypeTree& other);      // takes the layout; keeps where this one's fields lie
    TypeTree* FindNodeByPath(std::string_view path); // "m_Curve.Array.data", without the root's name; null if unknown
    static bool IsEqual(const TypeTree& a, const TypeTree& b); // whether what one wrote, the other reads
};
