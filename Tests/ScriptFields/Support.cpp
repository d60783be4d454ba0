#include "Tests/ScriptFields/Support.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Transfer/StreamReadTransfer.h"
#include "Runtime/Transfer/StreamWriteTransfer.h"
#include "Runtime/Transfer/TypeTree.h"
#include "Runtime/Transfer/TypeTreeBuildTransfer.h"

SerializedBytes Write(ScriptObject& object, const Type& type) {
    SerializedBytes bytes;
    MemoryCacheWriter cache(bytes);
    StreamWriteTransfer transfer(cache);
    WriteScriptInstanceFields(transfer, object, SerializationCommandCache(type));
    transfer.FinishWriting();
    return bytes;
}

void Read(ScriptObject& object, const Type& type, std::span<const uint8_t> bytes) {
    MemoryCacheReader cache(bytes);
    StreamReadTransfer transfer(cache, 0, bytes.size());
    ReadScriptInstanceFields(transfer, object, SerializationCommandCache(type));
}

std::string Hex(std::span<const uint8_t> bytes) {
    std::string text;
    for (size_t i = 0; i < bytes.size(); ++i) text += FormatString(i % 4 || !i ? "%02x" : " %02x", bytes[i]);
    return text;
}

static void Print(const TypeTree& node, uint32_t outerFlags, int depth, std::string& text) {
    for (auto& child : node.children) {
        text += std::string(size_t(depth), ' ') + child->name.c_str() + " " + child->type.c_str();
        if (child->byteSize >= 0) text += FormatString(" %d", child->byteSize);
        if (uint32_t own = child->metaFlags & ~outerFlags & ~kHasAlignedChild) text += FormatString(" %x", own);
        if (child->version != 1) text += FormatString(" v%d", child->version);
        text += '\n';
        Print(*child, child->metaFlags & ~kIsAligned, depth + 1, text);
    }
}
static void BuildTree(const Type& type, TypeTree& tree) {
    TypeTreeBuildTransfer transfer(tree, nullptr, 0);
    transfer.BeginField("Base", "Test", nullptr, 0);
    BuildScriptInstanceTypeTree(transfer, nullptr, SerializationCommandCache(type));
    transfer.EndField();
}
std::string DescribeFields(const Type& type) {
    TypeTree tree;
    BuildTree(type, tree);
    std::string text;
    Print(tree, 0x800, 0, text);
    return text;
}
std::string StoredNames(const Type& type) {
    TypeTree tree;
    BuildTree(type, tree);
    std::string names;
    for (auto& field : tree.children) names += (names.empty() ? "" : " ") + std::string(field->name);
    return names;
}
