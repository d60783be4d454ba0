#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIPopupList;

/// Fills the popup list beside it with the known languages, and switches to the one that is picked.
class LanguageSelection : public ScriptBehaviour {
public:
    static void Describe(Description<LanguageSelection>& type);

    void Refresh();

private:
    void Awake();
    void Start();
    void OnPicked();

    Ref<UIPopupList> mList;
    String mShown; ///< the language that the list showed last
};

} // namespace UlmarEngine::Brix
