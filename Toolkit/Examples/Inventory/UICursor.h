#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIAtlas;
class UISprite;

/// A sprite that follows the mouse, and shows the item that is being moved.
class UICursor : public ScriptBehaviour {
public:
    static void Describe(Description<UICursor>& type);

    static inline Ref<UICursor> instance; ///< the cursor that woke last

    Ref<Camera> uiCamera; ///< by default the camera that draws this layer

    static void Set(const Ref<UIAtlas>& atlas, const String& sprite);
    static void Clear(); ///< shows the cursor's own sprite again

private:
    void Awake() { instance = this; }
    void OnDestroy();
    void Start();
    void Update();
    void Show(const Ref<UIAtlas>& atlas, const String& sprite);

    Ref<Transform> mTrans;
    Ref<UISprite> mSprite;
    Ref<UIAtlas> mAtlas; ///< of the cursor's own sprite
    String mSpriteName;
    static inline Ref<UIAtlas> mCarriedAtlas; ///< null if nothing is carried
    static inline String mCarriedSprite;
};

} // namespace UlmarEngine::Brix
