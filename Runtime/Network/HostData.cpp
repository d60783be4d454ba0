#include "Runtime/Network/HostData.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/FloatToInt.h"

using namespace NetKit::Database;

namespace {
constexpr size_t kIPFieldSize = 16; // dotted text, filled up with zeros

/// Columns of a row in the master server's list. The first four are the master server's own.
enum ColumnIndex {
    kNAT = 4,
    kGameName,
    kConnectedPlayers,
    kPlayerLimit,
    kPassword,
    kIPs,
    kPort,
    kComment,
    kHostKey,
    kColumnCount
};

template <class T> T GetOrEmpty(const Cell& cell) {
    const T* value = std::get_if<T>(&cell);
    return value ? *value : T();
}
int32_t GetNumber(const Cell& cell) { return FloatToInt(GetOrEmpty<double>(cell)); }

std::vector<std::string> ReadIPs(const Binary& fields) {
    if (fields.size() % kIPFieldSize != 0) {
        ReportError("Malformed data inside IP information packet. Size was %f", double(fields.size()));
        return {};
    }
    std::vector<std::string> ips;
    for (auto field = fields.begin(); field != fields.end() && *field != 0; field += kIPFieldSize)
        ips.emplace_back(field, std::find(field, field + kIPFieldSize, 0));
    return ips;
}
} // namespace

std::vector<Column> HostData::ToColumns() const {
    Binary ipFields(ips.size() * kIPFieldSize);
    for (size_t i = 0; i < ips.size(); ++i) std::ranges::copy(ips[i], &ipFields[i * kIPFieldSize]);
    return {{"NAT", double(useNat)},
            {"Game name", gameName},
            {"Connected players", double(connectedPlayers)},
            {"Player limit", double(playerLimit)},
            {"Password protected", double(passwordProtected)},
            {"IP address", ipFields},
            {"Port", double(port)},
            {"Comment", comment}};
}

std::optional<HostData> HostData::FromRow(const Row& row, const std::string& gameType) {
    const auto isText = [&](ColumnIndex column) { return std::holds_alternative<std::string>(row[column]); };
    if (row.size() < kColumnCount || !isText(kGameName) || GetOrEmpty<Binary>(row[kIPs]).empty() ||
        GetNumber(row[kPort]) == 0 || !isText(kHostKey)) {
        ReportError("Received malformed data in the host list from the master server\n");
        return std::nullopt;
    }
    return HostData{.useNat = GetNumber(row[kNAT]),
                    .gameType = gameType,
                    .gameName = GetOrEmpty<std::string>(row[kGameName]),
                    .connectedPlayers = GetNumber(row[kConnectedPlayers]),
                    .playerLimit = GetNumber(row[kPlayerLimit]),
                    .ips = ReadIPs(GetOrEmpty<Binary>(row[kIPs])),
                    .port = GetNumber(row[kPort]),
                    .passwordProtected = GetNumber(row[kPassword]) != 0,
                    .comment = GetOrEmpty<std::string>(row[kComment]),
                    .hostKey = GetOrEmpty<std::string>(row[kHostKey])};
}
