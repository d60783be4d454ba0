#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIAtlas;
class UISprite;

/// A sprite that follows the mouse, and shows the item that is being carried.
class UICursor : public ScriptBehaviour {
public:
    static void Describe(Description<UICursor>& type);

    static inline Ref<UICursor> instance; ///< the last one that woke

    Ref<Camera> uiCamera; ///< found by the layer when null

    static void Set(const Ref<UIAtlas>& atlas, const String& sprite);
    static void Clear(); ///< back to its own look

private:
    void Awake() { instance = this; }
    void OnDestroy();
    void Start();
    void Update();

    Ref<Transform> mTrans;
    Ref<UISprite> mSprite;
    Ref<UIAtlas> mAtlas;
    String mSpriteName;
};

} // namespace UlmarEngine::Brix
