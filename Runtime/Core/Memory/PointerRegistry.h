#pragma once
#include "Runtime/Core/Memory/BlockHeader.h"
#include "Runtime/Core/Memory/PoolSpace.h"
#include "Runtime/Core/Memory/SanitizerMalloc.h"
#include <atomic>

/// The addresses of an allocator's large blocks: a bit for each place where one can begin, in a table for each 4 GB of
/// addresses. Memory is used only for the parts of the tables that are touched. Any thread may call without a lock.
class PointerRegistry {
public:
    static constexpr int kTables = kSanitizerMalloc ? 200 : 5;

    PointerRegistry() = default;
    PointerRegistry(const PointerRegistry&) = delete;
    ~PointerRegistry() {
        for (Table* table : m_Tables) PoolSpace::Return(table, sizeof(Table));
    }

    bool Add(const void* block) { // false if all tables cover other addresses
        Table* table = FindTable(block, true);
        if (table) GetWord(*table, block) |= GetMask(block);
        return table;
    }
    bool Remove(const void* block) { // false if the block isn't registered
        Table* table = FindTable(block, false);
        return table && GetWord(*table, block).fetch_and(~GetMask(block)) & GetMask(block);
    }
    bool Contains(const void* block) const {
        Table* table = const_cast<PointerRegistry*>(this)->FindTable(block, false);
        return table && GetWord(*table, block) & GetMask(block);
    }

private:
    struct Table {
        size_t upperHalf; // the upper 32 bits of all addresses in this table
        std::atomic<uint32_t> bits[(size_t(1) << 32) / BlockHeader::kLargeAlign / 32];
    };
    static std::atomic<uint32_t>& GetWord(Table& table, const void* block) {
        return table.bits[uint32_t(size_t(block)) / BlockHeader::kLargeAlign / 32];
    }
    static uint32_t GetMask(const void* block) { return 1u << (size_t(block) / BlockHeader::kLargeAlign % 32); }

    Table* FindTable(const void* block, bool make) {
        if (size_t(block) % BlockHeader::kLargeAlign) return nullptr;
        const size_t upperHalf = size_t(block) >> 32;
        for (std::atomic<Table*>& place : m_Tables) {
            Table* table = place;
            if (!table && make) {
                Table* made = static_cast<Table*>(PoolSpace::Take(sizeof(Table)));
                if (!made) return nullptr;
                made->upperHalf = upperHalf;
                if (place.compare_exchange_strong(table, made)) return made;
                PoolSpace::Return(made, sizeof(Table)); // another thread has just added `table`
            }
            if (!table || table->upperHalf == upperHalf) return table;
        }
        return nullptr;
    }

    std::atomic<Table*> m_Tables[kTables] = {};
};
