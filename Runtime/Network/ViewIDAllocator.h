#pragma once
#include "Runtime/Network/NetworkViewID.h"
#include <deque>
#include <optional>

/// View IDs are dealt out in batches, so that each peer can make objects without asking. Batch b holds the IDs from
/// b × batch size. The server knows the owner of every batch; a client knows only its own.
class ViewIDAllocator {
public:
    static constexpr int32_t kNoPlayer = -1;

    void Reset() { *this = {}; }
    void Initialize(uint32_t batchSize, int32_t minimumAvailable, int32_t serverPlayer, int32_t ownPlayer);
    uint32_t GetBatchSize() const { return m_BatchSize; }
    uint32_t GetFirstBatchCount() const; // the number of batches that a new client gets

    // The server
    std::optional<uint32_t> AllocateBatch(int32_t playerID); // none when the IDs are used up
    void TakeOwnBatch();

    // A client
    void FeedAvailableBatch(uint32_t batchNumber);
    bool IsRunningLow() const; // counts outstanding batches as available
    int32_t batchesOutstanding = 0;

    std::optional<NetworkViewID> AllocateID(); // never ID 0; none when no batch is left
    int32_t FindOwner(const NetworkViewID& id) const;

private:
    struct Range {
        uint32_t first, count;
    };
    void AddRange(uint32_t batchNumber);

    std::vector<int32_t> m_BatchOwners;
    std::vector<uint32_t> m_OwnBatches;
    std::deque<Range> m_AvailableRanges;
    uint32_t m_BatchSize = 50;
    int32_t m_MinimumAvailable = 100;
    int32_t m_OwnPlayer = kNoPlayer, m_ServerPlayer = 0;
};
