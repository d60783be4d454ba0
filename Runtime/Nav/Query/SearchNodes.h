#pragma once
#include "Runtime/Nav/Mesh/TileFormat.h"

namespace Nav {

enum NodeState : uint8_t { kNodeNew, NAV_NODE_OPEN, NAV_NODE_CLOSED };

struct SearchNode {
    Vector3f pos;        // where the path enters the polygon; set once, when it is first reached
    float cost = 0;      // from the start to pos
    float heuristic = 0; // from the polygon to the goal; set once too
    float total = 0;
    PolyHandle handle = 0;
    uint16_t heapIndex = 0; // while it is open
    NodeState state = kNodeNew;
    const SearchNode* parent = nullptr;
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
    explicit SearchHeap(int capacity) : m_Items(capacity) {}

    bool empty() const { return m_Count == 0; }
    void clear() { m_Count = 0; }
    void push(SearchNode& node) { moveUp(m_Count++, node); }
    void update(SearchNode& node) { moveUp(node.heapIndex, node); } // totals only fall
    SearchNode& pop() {
        SearchNode& best = *m_Items[0].node;
        --m_Count;
        int hole = 0;
        for (int child = 1; child < m_Count; child = 2 * hole + 1) {
            child += (child + 1 < m_Count) & (m_Items[child + 1].total < m_Items[child].total); // without a branch
            place(hole, m_Items[child]);
            hole = child;
        }
        moveUp(hole, *m_Items[m_Count].node);
        return best;
    }

private:
    struct Item {
        float total; // a copy, so that sifting reads no node
        SearchNode* node;
    };
    void place(int index, Item item) {
        m_Items[index] = item;
        item.node->heapIndex = uint16_t(index);
    }
    void moveUp(int index, SearchNode& node) {
        for (int parent = (index - 1) / 2; index > 0 && node.total < m_Items[parent].total; parent = (index - 1) / 2) {
            place(index, m_Items[parent]);
            index = parent;
        }
        place(index, {node.total, &node});
    }

    Array<Item> m_Items;
    int m_Count = 0;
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
