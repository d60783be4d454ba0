#pragma once

namespace Script {
class NativeBinder;
}

/// The immediate-mode GUI: OnGUI, events, styles and skins. RegisterIMGUI comes before it.
void BindIMGUI();

void BindEventNatives(Script::NativeBinder& binder);
void BindGUINatives(Script::NativeBinder& binder);
void BindGUIStyleNatives(Script::NativeBinder& binder);
void ConnectGUIToScripts();
