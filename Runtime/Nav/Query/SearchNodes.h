#pragma once
#include "Runtime/Nav/Mesh/NavMesh.h"
#include <bit>

namespace Nav {

enum NodeState : uint8_t { kNodeNew, NAV_NODE_OPEN, NAV_NODE_CLOSED };

struct SearchNode {
    Vector3f pos;        // where the path enters the polygon; set once, when it is first reached
    float cost = 0;      // the cost of the path from the start to pos
    float heuristic = 0; // the estimated cost from the polygon to the goal; set once, like pos
    float total = 0;
    PolyHandle handle = 0;
    uint16_t heapIndex = 0; // its place in the heap while it is open
    NodeState state = kNodeNew;
    const SearchNode* parent = nullptr;
    Element element; // valid only within the slice of a path search that resolved it, as tiles may leave between slices
};

/// A fixed number of nodes, found by handle.
class SearchNodePool {
public:
    explicit SearchNodePool(int capacity)
        : m_Nodes(std::min<int>(capacity, kEnd)),
          m_Chain(m_Nodes.size()),
          m_BucketHeads(m_Nodes.size() + 1, kEnd) {}

    void clear() {
        std::ranges::fill(m_BucketHeads, kEnd);
        m_Used = 0;
    }
    SearchNode* find(PolyHandle handle) { return findIn(bucketOf(handle), handle); }
    /// Finds or makes it; null when the pool is full.
    SearchNode* obtain(PolyHandle handle) {
        uint16_t& head = bucketOf(handle);
        if (SearchNode* node = findIn(head, handle)) return node;
        if (m_Used == m_Nodes.size()) return nullptr;
        m_Chain[m_Used] = std::exchange(head, uint16_t(m_Used));
        SearchNode& node = m_Nodes[m_Used++];
        node.handle = handle;
        node.cost = node.total = 0;
        node.state = kNodeNew;
        node.parent = nullptr;
        return &node;
    }
    std::span<const SearchNode> usedNodes() const { return {m_Nodes.data(), m_Used}; }

private:
    static constexpr uint16_t kEnd = 0xFFFF;

    /// Fibonacci hashing.
    uint16_t& bucketOf(PolyHandle handle) {
        return m_BucketHeads[handle * 0x9E3779B1 * uint64_t(m_BucketHeads.size()) >> 32];
    }
    SearchNode* findIn(uint16_t head, PolyHandle handle) {
        for (uint16_t i = head; i != kEnd; i = m_Chain[i])
            if (m_Nodes[i].handle == handle) return &m_Nodes[i];
        return nullptr;
    }

    Array<SearchNode> m_Nodes;
    Array<uint16_t> m_Chain, m_BucketHeads;
    size_t m_Used = 0;
};

/// The open list: a binary min-heap on `total`, in which equal nodes don't pass each other.
class SearchHeap {
public:
    explicit SearchHeap(int capacity) : m_Keys(kRoot + capacity), m_Nodes(kRoot + capacity) {}

    bool empty() const { return m_End == kRoot; }
    void clear() { m_End = kRoot; }
    void push(SearchNode& node) { moveUp(m_End++, node); }
    void update(SearchNode& node) {
        assert(m_Nodes[node.heapIndex] == &node && keyOf(node) <= m_Keys[node.heapIndex]); // totals only fall
        moveUp(node.heapIndex, node);
    }
    SearchNode& pop() {
        assert(!empty());
        SearchNode& best = *m_Nodes[kRoot];
        const size_t end = --m_End;
        m_Keys[end] = UINT32_MAX; // a sentinel, for a left child that has no sibling
        size_t hole = kRoot;
        for (size_t child = 2 * hole; child < end; child = 2 * hole) {
            child += m_Keys[child + 1] < m_Keys[child]; // without a branch
            place(hole, m_Keys[child], *m_Nodes[child]);
            hole = child;
        }
        moveUp(hole, *m_Nodes[end]);
        return best;
    }

private:
    static constexpr size_t kRoot = 1; // so the children of i are 2i and 2i + 1; the key before it stays 0

    /// Totals are never negative, so their bits order as they do, and integers compare sooner.
    static uint32_t keyOf(const SearchNode& node) { return std::bit_cast<uint32_t>(node.total); }
    void place(size_t index, uint32_t key, SearchNode& node) {
        m_Keys[index] = key;
        m_Nodes[index] = &node;
        node.heapIndex = uint16_t(index);
    }
    void moveUp(size_t index, SearchNode& node) {
        const uint32_t key = keyOf(node);
        for (; key < m_Keys[index / 2]; index /= 2) place(index, m_Keys[index / 2], *m_Nodes[index / 2]);
        place(index, key, node);
    }

    Array<uint32_t> m_Keys; // apart from the nodes, so that sifting reads none
    Array<SearchNode*> m_Nodes;
    size_t m_End = kRoot;
};

/// The handles from the root to the node, as far as they fit. NAV_BUFFER_FULL when they fill the array, else 0.
inline Result writePathTo(const SearchNode* last, std::span<PolyHandle> path, int& count) {
    size_t length = 0;
    for (const SearchNode* node = last; node; node = node->parent) ++length;
    count = int(std::min(length, path.size()));
    for (const SearchNode* node = last; node; node = node->parent)
        if (--length < path.size()) path[length] = node->handle;
    return size_t(count) == path.size() ? NAV_BUFFER_FULL : 0;
}

} // namespace Nav
