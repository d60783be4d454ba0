#pragma once
#include "Toolkit/Arranging/UITable.h"
#include "Toolkit/Tweens/UITweener.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

/// Requests a layout of the table above the tween, which is found on the first call. Returns false if there is none.
inline bool RepositionTable(const UITweener& tween, Ref<UITable>& table) {
    if (!table) table = BrixTools::FindInParents<UITable>(tween.gameObject());
    if (table) table->SetRepositionNow(true);
    return bool(table);
}

} // namespace UlmarEngine::Brix
