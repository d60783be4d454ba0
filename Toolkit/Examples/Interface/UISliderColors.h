#pragma once
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIBasicSprite;
class UIProgressBar;
class UISprite;

/// Tints a sprite by the value of the progress bar beside it or, without one, by the fill amount of the sprite beside
/// it.
class UISliderColors : public ScriptBehaviour {
public:
    static void Describe(Description<UISliderColors>& type);

    Ref<UISprite> sprite;
    Array<Color> colors{Color::red(), Color::yellow(),
                        Color::green()}; ///< evenly spaced from 0 to 1; their alpha is unused

private:
    void Start();
    void Update();

    Ref<UIProgressBar> mBar;
    Ref<UIBasicSprite> mSprite;
};

} // namespace UlmarEngine::Brix
