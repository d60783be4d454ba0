#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
namespace UlmarEngine {
class Texture2D;
}

namespace UlmarEngine::Brix {

/// Downloads an image into the UITexture beside it. After a failed request, the widget stays as it is.
class DownloadTexture : public ScriptBehaviour {
public:
    static void Describe(Description<DownloadTexture>& type);

    String url = "";
    bool pixelPerfect = true; ///< the widget takes the image's size

private:
    Coroutine Start();
    void OnDestroy();

    Ref<Texture2D> mTex;
};

} // namespace UlmarEngine::Brix
