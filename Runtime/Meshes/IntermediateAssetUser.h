#pragma once
#include "Runtime/Core/MemberList.h"

/// Tells an intermediate renderer of changes to the mesh or sprite that it draws. It has no game object, so messages
/// don't reach it.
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
