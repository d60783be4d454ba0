#pragma once
#include "Platform/Net/Database.h"

/// One running game, as the master server lists it.
struct HostData {
    int32_t useNat = 0;
    std::string gameType, gameName;
    int32_t connectedPlayers = 0, playerLimit = 0;
    std::vector<std::string> ips;
    int32_t port = 0;
    bool passwordProtected = false;
    std::string comment;
    std::string hostKey; // added by the master server

    std::vector<NetKit::Database::Column> ToColumns() const;
    /// Reads a row of the master server's table. A malformed one is reported and gives none.
    static std::optional<HostData> FromRow(const NetKit::Database::Row& row, const std::string& gameType);
};
