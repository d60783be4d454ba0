#include "Runtime/Network/ViewIDAllocator.h"
#include <cassert>

static bool IsEncodable(uint64_t batchNumber, uint64_t batchSize) {
    return (batchNumber + 1) * std::max<uint64_t>(batchSize, 1) - 1 <= NetworkViewID::kMostAllocatedID;
}

void ViewIDAllocator::Initialize(uint32_t batchSize, int32_t minimumAvailable, int32_t serverPlayer,
                                 int32_t ownPlayer) {
    Reset();
    m_BatchSize = batchSize;
    m_MinimumAvailable = minimumAvailable;
    m_ServerPlayer = serverPlayer;
    m_OwnPlayer = ownPlayer;
}

uint32_t ViewIDAllocator::GetFirstBatchCount() const {
    return (m_BatchSize ? uint32_t(std::max(m_MinimumAvailable - 1, 0)) / m_BatchSize : 0) + 1;
}

std::optional<uint32_t> ViewIDAllocator::AllocateBatch(int32_t playerID) {
    if (!IsEncodable(m_BatchOwners.size(), m_BatchSize)) return std::nullopt;
    m_BatchOwners.push_back(playerID);
    return uint32_t(m_BatchOwners.size() - 1);
}

void ViewIDAllocator::TakeOwnBatch() {
    if (const auto batch = AllocateBatch(m_ServerPlayer)) AddRange(*batch);
}

void ViewIDAllocator::FeedAvailableBatch(uint32_t batchNumber) {
    m_OwnBatches.push_back(batchNumber);
    AddRange(batchNumber);
}

void ViewIDAllocator::AddRange(uint32_t batchNumber) {
    if (m_BatchSize == 0 || !IsEncodable(batchNumber, m_BatchSize)) return;
    const Range range = batchNumber == 0 ? Range{1, m_BatchSize - 1} : Range{batchNumber * m_BatchSize, m_BatchSize};
    if (range.count > 0) m_AvailableRanges.push_back(range);
}

bool ViewIDAllocator::IsRunningLow() const {
    int64_t available = int64_t(batchesOutstanding) * m_BatchSize;
    for (const Range& range : m_AvailableRanges) available += range.count;
    return m_BatchSize > 0 && available < m_MinimumAvailable;
}

std::optional<NetworkViewID> ViewIDAllocator::AllocateID() {
    if (m_AvailableRanges.empty()) return std::nullopt;
    Range& range = m_AvailableRanges.front();
    assert(range.count > 0);
    const NetworkViewID id = {.m_ID = range.first++};
    if (--range.count == 0) m_AvailableRanges.pop_front();
    return id;
}

int32_t ViewIDAllocator::FindOwner(const NetworkViewID& id) const {
    if (id.m_IsSceneID) return m_ServerPlayer;
    const uint32_t batch = m_BatchSize ? id.m_ID / m_BatchSize : 0;
    if (m_OwnBatches.empty()) return batch < m_BatchOwners.size() ? m_BatchOwners[batch] : kNoPlayer;
    return std::ranges::find(m_OwnBatches, batch) != m_OwnBatches.end() ? m_OwnPlayer : m_ServerPlayer;
}
