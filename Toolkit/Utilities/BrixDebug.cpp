#include "Toolkit/Utilities/BrixDebug.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Debug.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

constexpr int kMostLines = 21;

void BrixDebug::Describe(Description<BrixDebug>& type) {
    type.Class<ScriptBehaviour>("BrixDebug", AddComponentMenu{"Brix/Internal/Debug"});
    type.ResetStatics([] {
        mRayDebug = false;
        mLines = {};
        mInstance = nullptr;
    });
}

void BrixDebug::SetDebugRaycast(bool on) {
    mRayDebug = on;
    if (on && Application::isPlaying()) CreateInstance();
}

void BrixDebug::CreateInstance() {
    if (mInstance) return;
    const Ref<GameObject> go = New<GameObject>(FixedTexts::kDebugOverlayName);
    mInstance = go->AddComponent<BrixDebug>();
    DontDestroyOnLoad(go);
}

void BrixDebug::Log(const List<Value>& objs) {
    Array<String> texts;
    for (const Value& obj : objs) texts.Add(obj.ToString());
    LogString(String::Join(FixedTexts::kLogSeparator, texts));
}

void BrixDebug::LogString(const String& text) {
    if (!Application::isPlaying()) return Debug::Log(text);
    if (mLines.Count() >= kMostLines) mLines.RemoveAt(0);
    mLines.Add(text);
    CreateInstance();
}

void BrixDebug::DrawBounds(const Bounds& b) {
    const auto [bottomLeft, topLeft, topRight, bottomRight] =
        CornersOf({b.min().x, b.min().y, b.max().x, b.max().y}, b.center.z);
    Debug::DrawLine(bottomLeft, bottomRight, Color::red());
    Debug::DrawLine(bottomLeft, topLeft, Color::red());
    Debug::DrawLine(bottomRight, topRight, Color::red());
    Debug::DrawLine(topLeft, topRight, Color::red());
}

} // namespace UlmarEngine::Brix
