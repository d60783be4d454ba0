#pragma once
#include "Platform/Net/Packet.h"
#include <optional>
#include <variant>

// The messages of a lightweight database: named tables on a server, whose rows its clients keep up to date.

namespace NetKit::Database {
using Binary = std::vector<uint8_t>;
using Cell = std::variant<double, std::string, Binary, std::monostate>; // the variant's index is the type on the wire
using Row = std::vector<Cell>;
using ProtocolTag = std::array<uint8_t, 3>;

struct Column {
    std::string name;
    Cell value;
    bool operator==(const Column&) const = default;
};

constexpr uint16_t kMostTableNameBytes = 32, kMostColumnNameBytes = 64;

BitStream MakeQuery(ProtocolTag tag, std::string_view table);
BitStream MakeRowUpdate(ProtocolTag tag, std::string_view table, std::optional<uint32_t> rowID,
                        std::span<const Column> row);
BitStream MakeRowRemoval(std::string_view table, uint32_t rowID);

/// The answer to a query, which follows kDatabaseTable: a 32-bit count of rows, and for each an 8-bit count of cells.
void WriteTable(BitStream& message, std::span<const Row> rows);
std::optional<std::vector<Row>> ReadTable(BitStream& message);

/// A cell is 8 bits of type, a bit that is set if it is empty, and otherwise its value.
void WriteCell(BitStream& message, const Cell& cell);
bool ReadCell(BitStream& message, Cell& cell);
} // namespace NetKit::Database
