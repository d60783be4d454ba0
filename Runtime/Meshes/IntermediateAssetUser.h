#pragma once
#include "Runtime/Core/MemberList.h"

/// What a mesh or sprite knows of the intermediate renderers that draw it: they have no game object, so no message
/// reaches them.
class IntermediateAssetUser {
public:
    virtual void OnAssetDeleted() = 0;
    virtual void OnAssetBoundsChanged() {}

protected:
    ~IntermediateAssetUser() = default;
};

enum class AssetChange { Deleted, BoundsChanged };

inline void NotifyIntermediateRenderersOfAssetChange(MemberList<IntermediateAssetUser>& users, AssetChange change) {
    users.ForEach([change](IntermediateAssetUser& user) {
        if (change == AssetChange::Deleted)
            user.OnAssetDeleted();
        else
            user.OnAssetBoundsChanged();
    });
}
