/*
 * Builds the requests that a database client sends, and writes and reads the tables that answer
 * them. A request starts from MakeMessage and names its table through WriteTableName, whose
 * password bit stays clear. Row updates and whole tables share WriteCell, and ReadCell is its
 * mirror image, so the two must change together. Reading gives up as soon as the message holds
 * less than it claims.
 */
#include "Platform/Net/Database.h"

namespace NetKit::Database {
// These must equal the indices of Cell's alternatives, since WriteCell sends the index. The empty
// cell's index, 3, needs no name: ReadCell returns before it looks at the type.
enum CellType : uint8_t { kNumber, kText, kBinary };

static void WriteTableName(BitStream& message, std::string_view table) {
    message.WriteText(table, kMostTableNameBytes);
    message.WriteBit(false); // no password
}

BitStream MakeQuery(ProtocolTag tag, std::string_view table) {
    constexpr uint8_t kNoColumnsFiltersOrRows[3] = {}; // three counts of 0
    BitStream message = MakeMessage(kDatabaseQuery);
    message.WriteBytes(tag);
    WriteTableName(message, table);
    message.WriteBytes(kNoColumnsFiltersOrRows);
    return message;
}

BitStream MakeRowUpdate(ProtocolTag tag, std::string_view table, std::optional<uint32_t> rowID,
                        std::span<const Column> row) {
    constexpr uint8_t kUpdateOrAdd = 1;
    BitStream message = MakeMessage(kDatabaseUpdateRow);
    message.WriteBytes(tag);
    WriteTableName(message, table);
    message.Write(kUpdateOrAdd);
    message.WriteBit(rowID.has_value());
    if (rowID) message.Write(*rowID);
    message.Write(uint8_t(row.size()));
    for (const Column& column : row) {
        message.WriteText(column.name, kMostColumnNameBytes);
        WriteCell(message, column.value);
    }
    return message;
}

BitStream MakeRowRemoval(std::string_view table, uint32_t rowID) {
    BitStream message = MakeMessage(kDatabaseRemoveRow);
    WriteTableName(message, table);
    message.Write(rowID);
    return message;
}

void WriteCell(BitStream& message, const Cell& cell) {
    message.Write(uint8_t(cell.index()));
    message.WriteBit(std::holds_alternative<std::monostate>(cell));
    if (const auto* number = std::get_if<double>(&cell)) message.Write(*number);
    if (const auto* text = std::get_if<std::string>(&cell)) message.WriteText(*text, UINT16_MAX);
    if (const auto* bytes = std::get_if<Binary>(&cell)) {
        message.Write(uint32_t(bytes->size()));
        // The padding goes between length and bytes, just where ReadCell skips it.
        message.AlignWrite();
        message.WriteBytes(*bytes);
    }
}

bool ReadCell(BitStream& message, Cell& cell) {
    CellType type;
    bool isEmpty;
    if (!message.Read(type) || !message.ReadBit(isEmpty)) return false;
    // Clears what the caller's cell held before, which an empty cell would otherwise keep.
    cell = std::monostate();
    if (isEmpty) return true;
    if (type == kNumber) return message.Read(cell.emplace<double>());
    if (type == kText) return message.ReadText(cell.emplace<std::string>(), UINT16_MAX);

    uint32_t length;
    if (type != kBinary || !message.Read(length)) return false;
    message.AlignRead();
    // The length is compared before the buffer is allocated, so a false one costs no memory. With
    // 87 unread bits there are 10 whole bytes, and a length of 11 fails.
    return length <= message.GetUnreadBits() / 8 && message.ReadBytes(cell.emplace<Binary>(length));
}

void WriteTable(BitStream& message, std::span<const Row> rows) {
    message.Write(uint32_t(rows.size()));
    for (const Row& row : rows) {
        message.Write(uint8_t(row.size()));
        for (const Cell& cell : row) WriteCell(message, cell);
    }
}

std::optional<std::vector<Row>> ReadTable(BitStream& message) {
    uint32_t rowCount;
    if (!message.Read(rowCount)) return std::nullopt;
    std::vector<Row> rows; // grows with the rows that are there, not with their stated number
    while (rows.size() < rowCount) {
        uint8_t cellCount;
        if (!message.Read(cellCount)) return std::nullopt;
        // One byte of count bounds what a row can allocate ahead of its data to 255 cells.
        for (Cell& cell : rows.emplace_back(cellCount))
            if (!ReadCell(message, cell)) return std::nullopt;
    }
    return rows;
}
} // namespace NetKit::Database
