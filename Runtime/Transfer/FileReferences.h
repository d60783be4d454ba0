#pragma once
#include "Runtime/Transfer/TransferBase.h"

/// Translates references between a file's (file ID, path ID) and instance IDs. The owner of the files passes it to the
/// transfers that read or write one; without it, references are stored as (instance ID, 0).
class FileReferences {
public:
    virtual ~FileReferences() = default;
    virtual InstanceID FileAndPathIDToInstanceID(int32_t fileID, int32_t pathID) = 0;
    virtual void InstanceIDToFileAndPathID(InstanceID id, int32_t& fileID, int32_t& pathID) = 0;
};

/// Numbers of the platforms that data can be stored for, as files hold them.
constexpr int kNativeBuildTarget = -2, kFileBuildTarget = 9;
