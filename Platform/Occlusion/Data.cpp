/*
 * Stores a baked level as a header and five arrays copied straight from memory, and reads it back.
 * Save and Load both go through ForEachArray, which keeps their order the same. Load gives out a
 * level only if the arrays use up the bytes exactly and IsSound accepts their contents, since
 * GetPortals and GetObjects take a cell's ranges without checking them.
 */
#include "Platform/Occlusion/Data.h"
#include <bit>
#include <cmath>
#include <cstring>
#include <optional>

namespace Occlusion {
namespace {
constexpr std::array<char, 4> kSignature = {'O', 'C', 'C', 'L'};
constexpr uint32_t kVersion = 1;

struct Header {
    std::array<char, 4> signature = kSignature;
    uint32_t version = kVersion;
    uint32_t counts[5] = {}; // lengths of the arrays, in the order of ForEachArray
    Box bounds = {};
};
// The structs' layout is the file format, so a changed size or byte order must stop the build. The
// header's 52 bytes are 4 + 4 + 5 * 4 for the counts + 24 for the box.
static_assert(std::endian::native == std::endian::little);
static_assert(sizeof(Header) == 52 && sizeof(Cell) == 44 && sizeof(Portal) == 32 && sizeof(StaticObject) == 28);

void ForEachArray(auto& data, auto visit) { // in the order in which they are stored
    visit(data.cells);
    visit(data.portals);
    visit(data.objects);
    visit(data.cellObjects);
    visit(data.gateUserIndices);
}

// Leaves the version to the caller, because IsDeprecated has to recognise older ones. Copying
// avoids any demand on the alignment of the bytes.
std::optional<Header> ReadHeader(std::span<const uint8_t> bytes) {
    Header header;
    if (bytes.size() < sizeof header) return {};
    memcpy(&header, bytes.data(), sizeof header);
    if (header.signature != kSignature) return {};
    return header;
}

bool IsFinite(const Box& box) {
    auto isFinite = [](float value) { return std::isfinite(value); };
    // IsValid already fails for NaN, but an infinite box can pass it.
    return box.IsValid() && std::ranges::all_of(box.min, isFinite) && std::ranges::all_of(box.max, isFinite);
}
} // namespace

bool Data::IsDeprecated(std::span<const uint8_t> bytes) {
    const auto header = ReadHeader(bytes);
    return header && header->version < kVersion;
}

std::unique_ptr<Data> Data::Load(std::span<const uint8_t> bytes) {
    const auto header = ReadHeader(bytes);
    if (!header || header->version != kVersion) return nullptr;
    bytes = bytes.subspan(sizeof(Header));

    auto data = std::make_unique<Data>();
    data->bounds = header->bounds;
    const uint32_t* count = header->counts;
    bool isWhole = true;
    ForEachArray(*data, [&](auto& array) {
        const size_t length = *count++, size = length * sizeof array[0];
        // Tested before the resize, so that a wrong count can't cause a huge allocation. Once
        // false it stays false, and the remaining arrays are skipped.
        isWhole &= size <= bytes.size();
        if (!isWhole || !size) return;
        array.resize(length);
        memcpy(array.data(), bytes.data(), size);
        bytes = bytes.subspan(size);
    });
    if (!isWhole || !bytes.empty() || !data->IsSound()) return nullptr;
    return data;
}

bool Data::IsSound() const {
    // Cells must not share portals or objects: this bounds a query's work by the size of the data.
    size_t portalCount = 0, objectCount = 0;
    for (const Cell& cell : cells) {
        if (!IsFinite(cell.bounds) || cell.gate < kNoGate || cell.gate >= GetGateCount()) return false;
        // Ranges must follow each other without gaps: if the first cell has 3 portals and the
        // second 2, the second must start at 3, and the array must hold 5 when these are all the
        // cells.
        if (cell.firstPortal != portalCount || cell.firstObject != objectCount) return false;
        portalCount += cell.portalCount;
        objectCount += cell.objectCount;
    }
    auto isSoundPortal = [&](const Portal& portal) {
        return IsFinite(portal.bounds) && portal.target < cells.size() && portal.axis < 3;
    };
    return IsFinite(bounds) && portalCount == portals.size() && objectCount == cellObjects.size() &&
           std::ranges::all_of(portals, isSoundPortal) &&
           std::ranges::all_of(objects, IsFinite, &StaticObject::bounds) &&
           std::ranges::all_of(cellObjects, [&](uint32_t object) { return object < objects.size(); });
}

std::vector<uint8_t> Data::Save() const {
    Header header;
    header.bounds = bounds;
    uint32_t* count = header.counts;
    std::vector<uint8_t> bytes(sizeof header);
    ForEachArray(*this, [&](const auto& array) {
        *count++ = uint32_t(array.size());
        const auto* first = reinterpret_cast<const uint8_t*>(array.data());
        bytes.insert(bytes.end(), first, first + array.size() * sizeof array[0]);
    });
    // Comes last because the counts are filled in while the arrays are appended. The bytes were
    // set aside at the start.
    memcpy(bytes.data(), &header, sizeof header);
    return bytes;
}

} // namespace Occlusion
