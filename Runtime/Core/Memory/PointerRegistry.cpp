#include "Runtime/Core/Memory/PointerRegistry.h"
#include "Runtime/Core/Memory/LowLevelAllocator.h"
#include <type_traits>

template <class T> T* PointerRegistry::Make(T*& node) {
    if (node) return node;
    node = static_cast<T*>(LowLevelAllocator::Calloc(1, sizeof(T)));
    if (node) m_MemorySize += sizeof(T);
    return node;
}

template <class T> void PointerRegistry::Free(T* node) {
    if (!node) return;
    if constexpr (!std::is_same_v<T, Leaf>)
        for (auto* child : node->children) Free(child);
    m_MemorySize -= sizeof(T);
    LowLevelAllocator::Free(node);
}

PointerRegistry::~PointerRegistry() {
    for (Region& region : m_Regions) Free(region.tree);
}

PointerRegistry::Tree** PointerRegistry::FindTree(size_t address) {
    for (Region& region : m_Regions) {
        if (!region.tree) region.upperHalf = address >> 32;
        if (region.upperHalf == address >> 32) return &region.tree;
    }
    return nullptr;
}

bool PointerRegistry::HasTreeFor(const void* block) const {
    return const_cast<PointerRegistry*>(this)->FindTree(size_t(block));
}

PointerRegistry::Leaf** PointerRegistry::FindLeaf(const void* block) const {
    const size_t address = size_t(block);
    Tree** tree = const_cast<PointerRegistry*>(this)->FindTree(address);
    Branches* branches = tree && *tree ? (*tree)->For(address) : nullptr;
    Leaves* leaves = branches ? branches->For(address) : nullptr;
    return leaves && leaves->For(address) ? &leaves->For(address) : nullptr;
}

bool PointerRegistry::Add(const void* block) {
    const size_t address = size_t(block);
    Tree** tree = FindTree(address);
    Branches* branches = tree && Make(*tree) ? Make((*tree)->For(address)) : nullptr;
    Leaves* leaves = branches ? Make(branches->For(address)) : nullptr;
    Leaf* leaf = leaves ? Make(leaves->For(address)) : nullptr;
    if (!leaf) return false;
    auto [word, mask] = GetBit(*leaf, address);
    word |= mask;
    ++leaf->count;
    return true;
}

void PointerRegistry::Remove(const void* block) {
    Leaf** leaf = FindLeaf(block);
    auto [word, mask] = GetBit(**leaf, size_t(block));
    word &= ~mask;
    if (--(*leaf)->count) return;
    Free(*leaf);
    *leaf = nullptr;
}

bool PointerRegistry::Contains(const void* block) const {
    Leaf** leaf = FindLeaf(block);
    if (!leaf || size_t(block) % 16) return false;
    auto [word, mask] = GetBit(**leaf, size_t(block));
    return word & mask;
}
