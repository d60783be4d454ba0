#pragma once
#include <cstddef>
#include <cstdint>

/// A set of block addresses that answers in a few steps: for each 4 GB of addresses a tree, whose leaves have a bit for
/// every 16 bytes. The caller locks.
class PointerRegistry {
public:
    PointerRegistry() = default;
    PointerRegistry(const PointerRegistry&) = delete;
    ~PointerRegistry();

    bool Add(const void* block); // false when there is no memory for it, or no tree left
    void Remove(const void* block);
    bool Contains(const void* block) const;
    bool HasTreeFor(const void* block) const; // or can have one
    size_t GetMemorySize() const { return m_MemorySize; }

private:
    struct Leaf {
        uint32_t bits[16];
        int count;
    };
    template <class Child, int shift, int size> struct Node {
        Child* children[size];
        Child*& For(size_t address) { return children[address >> shift & (size - 1)]; }
    };
    using Leaves = Node<Leaf, 13, 32>;
    using Branches = Node<Leaves, 18, 128>;
    using Tree = Node<Branches, 25, 128>;
    struct Region {
        size_t upperHalf;
        Tree* tree;
    };
    struct Bit {
        uint32_t& word;
        uint32_t mask;
    };

    static Bit GetBit(Leaf& leaf, size_t address) { return {leaf.bits[address >> 9 & 15], 1u << (address >> 4 & 31)}; }
    Tree** FindTree(size_t address);
    Leaf** FindLeaf(const void* block) const;
    template <class T> T* Make(T*& node);
    template <class T> void Free(T* node);

    Region m_Regions[5] = {};
    size_t m_MemorySize = 0;
};
