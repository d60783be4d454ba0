#pragma once
#include "Runtime/Transfer/TransferBase.h"

/// Translates references between a file's (file ID, path ID) and instance IDs. Whoever owns the files passes it to the
/// transfers that read or write one; without it, references are stored as (instance ID, 0).
class FileReferences {
public:
    virtual ~FileReferences() = default;
    virtual InstanceID FileAndPathIDToInstanceID(int32_t fileID, int32_t pathID) = 0;
    virtual void InstanceIDToFileAndPathID(InstanceID id, int32_t& fileID, int32_t& pathID) = 0;
};

/// The platform that stored data is for. Files name it by number.
constexpr int kNativeBuildTarget = -2, kFileBuildTarget = 9;
