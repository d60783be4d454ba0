#include "Runtime/Core/Memory/Tlsf.h"
#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstdio>
#include <cstring>

namespace {
constexpr size_t kGranule = 8;
constexpr int kListBits = 5, kLists = 1 << kListBits; // lists in each size class
constexpr int kClasses = 25;                          // one for blocks below kSmallLimit, then one a power of two
constexpr size_t kSmallLimit = kGranule * kLists;
constexpr int kFirstLargeBit = 8; // log2 of kSmallLimit
constexpr size_t kTooLarge = size_t(1) << 32;

struct Block {
    Block* previousPhysical;        // valid only if the previous block is free, since it lies in that block's payload
    size_t sizeAndFlags;            // payload size in bytes, with the flags in its low bits
    Block *nextFree, *previousFree; // valid only in free blocks: the payload begins here

    static constexpr size_t kFree = 1, kPreviousFree = 2;
    size_t GetSize() const { return sizeAndFlags & ~(kFree | kPreviousFree); }
    void SetSize(size_t size) { sizeAndFlags = size | (sizeAndFlags & (kFree | kPreviousFree)); }
    bool IsFree() const { return sizeAndFlags & kFree; }
    bool IsPreviousFree() const { return sizeAndFlags & kPreviousFree; }
    char* GetPayload() { return reinterpret_cast<char*>(&nextFree); }
    static Block* FromPayload(void* payload) {
        return reinterpret_cast<Block*>(static_cast<char*>(payload) - offsetof(Block, nextFree));
    }
    Block* GetNext() { return reinterpret_cast<Block*>(GetPayload() + GetSize() - sizeof(Block*)); }
};
constexpr size_t kOverhead = sizeof(size_t); // per block, for sizeAndFlags
constexpr size_t kSmallestPayload = sizeof(Block) - kOverhead;

struct ListIndex {
    int sizeClass, list;
};
ListIndex ListOf(size_t size) {
    if (size < kSmallLimit) return {0, int(size / kGranule)};
    const int highest = std::bit_width(size) - 1;
    return {highest - kFirstLargeBit + 1, int(size >> (highest - kListBits)) - kLists};
}

struct RegionHeap {
    Block null; // ends every list
    uint32_t classes;
    uint32_t lists[kClasses];
    Block* heads[kClasses][kLists];

    Block* GetFirst() { return reinterpret_cast<Block*>(reinterpret_cast<char*>(this + 1) - sizeof(Block*)); }

    void Insert(Block* block) {
        auto [sizeClass, list] = ListOf(block->GetSize());
        Block*& head = heads[sizeClass][list];
        block->nextFree = head, block->previousFree = &null;
        head->previousFree = block;
        head = block;
        classes |= 1u << sizeClass;
        lists[sizeClass] |= 1u << list;
    }

    void Remove(Block* block) {
        auto [sizeClass, list] = ListOf(block->GetSize());
        block->nextFree->previousFree = block->previousFree;
        block->previousFree->nextFree = block->nextFree;
        Block*& head = heads[sizeClass][list];
        if (head != block) return;
        head = block->nextFree;
        if (head != &null) return;
        lists[sizeClass] &= ~(1u << list);
        if (!lists[sizeClass]) classes &= ~(1u << sizeClass);
    }

    Block* TakeFitting(size_t size) {
        // Round up to the next list, all of whose blocks are large enough.
        if (size >= kLists) size += (size_t(1) << (std::bit_width(size) - 1 - kListBits)) - 1;
        auto [sizeClass, list] = ListOf(size);
        if (sizeClass >= kClasses) return nullptr;
        uint32_t candidates = lists[sizeClass] & (~0u << list);
        if (!candidates) {
            const uint32_t larger = classes & (~0u << sizeClass << 1);
            if (!larger) return nullptr;
            sizeClass = std::countr_zero(larger);
            candidates = lists[sizeClass];
        }
        Block* block = heads[sizeClass][std::countr_zero(candidates)];
        Remove(block);
        return block;
    }

    void MarkFree(Block* block) {
        block->sizeAndFlags |= Block::kFree;
        Block* next = block->GetNext();
        next->previousPhysical = block;
        next->sizeAndFlags |= Block::kPreviousFree;
    }
    void MarkUsed(Block* block) {
        block->sizeAndFlags &= ~Block::kFree;
        block->GetNext()->sizeAndFlags &= ~Block::kPreviousFree;
    }

    /// Frees a used block: joins it with free neighbours and puts it into its list.
    void Release(Block* block) {
        if (block->IsPreviousFree()) {
            Block* previous = block->previousPhysical;
            Remove(previous);
            previous->SetSize(previous->GetSize() + block->GetSize() + kOverhead);
            block = previous;
        }
        if (Block* next = block->GetNext(); next->IsFree()) {
            Remove(next);
            block->SetSize(block->GetSize() + next->GetSize() + kOverhead);
        }
        MarkFree(block);
        Insert(block);
    }

    /// Frees the part of a used block beyond the size, if it is large enough to be a block.
    void Trim(Block* block, size_t size) {
        const size_t whole = block->GetSize();
        if (whole < size + sizeof(Block)) return;
        block->SetSize(size);
        Block* rest = block->GetNext();
        rest->sizeAndFlags = whole - size - kOverhead;
        Release(rest);
    }
};
static_assert(sizeof(RegionHeap) == 6536 &&
              kTlsfSmallestRegion == sizeof(RegionHeap) + 2 * kOverhead + kSmallestPayload);

size_t AdjustRequest(size_t size) { // 0 if the size is refused
    if (size == 0 || size >= kTooLarge) return 0;
    return std::max((size + kGranule - 1) / kGranule * kGranule, kSmallestPayload);
}
} // namespace

TlsfHeap tlsf_create(void* region, size_t bytes) {
    const size_t usable =
        bytes < kTlsfSmallestRegion ? 0 : (bytes - sizeof(RegionHeap) - 2 * kOverhead) / kGranule * kGranule;
    if (usable == 0 || usable >= kTooLarge) {
        printf("tlsf_create: Pool size must be at least %d bytes.\n", int(kTlsfSmallestRegion));
        return nullptr;
    }
    RegionHeap* heap = static_cast<RegionHeap*>(region);
    heap->null = {nullptr, 0, &heap->null, &heap->null};
    heap->classes = 0;
    std::fill_n(heap->lists, kClasses, 0);
    std::fill_n(&heap->heads[0][0], kClasses * kLists, &heap->null);
    Block* first = heap->GetFirst();
    first->sizeAndFlags = usable;
    first->GetNext()->sizeAndFlags = 0; // an empty used block ends the region
    heap->MarkFree(first);
    heap->Insert(first);
    return heap;
}

void tlsf_destroy(TlsfHeap) {}

void* tlsf_malloc(TlsfHeap handle, size_t size) {
    RegionHeap& heap = *static_cast<RegionHeap*>(handle);
    size = AdjustRequest(size);
    Block* block = size ? heap.TakeFitting(size) : nullptr;
    if (!block) return nullptr;
    heap.MarkUsed(block);
    heap.Trim(block, size);
    return block->GetPayload();
}

void tlsf_free(TlsfHeap handle, void* payload) {
    if (payload) static_cast<RegionHeap*>(handle)->Release(Block::FromPayload(payload));
}

void* tlsf_realloc(TlsfHeap handle, void* payload, size_t size) {
    RegionHeap& heap = *static_cast<RegionHeap*>(handle);
    if (!payload) return tlsf_malloc(handle, size);
    if (size == 0) {
        tlsf_free(handle, payload);
        return nullptr;
    }
    const size_t adjusted = AdjustRequest(size);
    if (!adjusted) return nullptr;
    Block* block = Block::FromPayload(payload);
    if (const size_t old = block->GetSize(); adjusted > old) {
        Block* next = block->GetNext();
        const size_t joined = old + next->GetSize() + kOverhead;
        if (!next->IsFree() || joined < adjusted) {
            void* moved = tlsf_malloc(handle, size);
            if (!moved) return nullptr;
            memcpy(moved, payload, old);
            tlsf_free(handle, payload);
            return moved;
        }
        heap.Remove(next);
        block->SetSize(joined);
        heap.MarkUsed(block);
    }
    heap.Trim(block, adjusted);
    return payload;
}

int tlsf_check(TlsfHeap handle) {
    RegionHeap& heap = *static_cast<RegionHeap*>(handle);
    int status = 0;
    auto expect = [&](bool isTrue) { status -= !isTrue; };
    bool isPreviousFree = false;
    for (Block* block = heap.GetFirst();; block = block->GetNext()) {
        expect(block->IsPreviousFree() == isPreviousFree);
        isPreviousFree = block->IsFree();
        if (!block->GetSize()) break;
    }
    for (int sizeClass = 0; sizeClass < kClasses; ++sizeClass) {
        for (int list = 0; list < kLists; ++list) {
            Block* block = heap.heads[sizeClass][list];
            const bool isListed = heap.lists[sizeClass] >> list & 1;
            expect(isListed == (block != &heap.null));
            if (isListed) expect(heap.classes >> sizeClass & 1);
            for (; block != &heap.null; block = block->nextFree) {
                expect(block->IsFree());
                expect(!block->IsPreviousFree());
                expect(block->GetSize() >= kSmallestPayload);
                expect(!block->GetNext()->IsFree());
                expect(block->GetNext()->IsPreviousFree());
                const ListIndex right = ListOf(block->GetSize());
                expect(right.sizeClass == sizeClass && right.list == list);
            }
        }
    }
    return status;
}

void tlsf_walk(TlsfHeap handle, TlsfWalker walker, void* user) {
    if (!walker) {
        walker = [](void* payload, size_t size, int isUsed, void*) {
            printf("\t%p %s size: %x (%p)\n", payload, isUsed ? "used" : "free", unsigned(size),
                   static_cast<void*>(Block::FromPayload(payload)));
        };
    }
    for (Block* block = static_cast<RegionHeap*>(handle)->GetFirst(); block->GetSize(); block = block->GetNext())
        walker(block->GetPayload(), block->GetSize(), !block->IsFree(), user);
}
