#pragma once

namespace Script {
class NativeBinder;
}

/// Gives scripts the immediate-mode GUI: OnGUI, events, styles and skins. Call it after RegisterIMGUI.
void BindIMGUI();

void BindEventNatives(Script::NativeBinder& binder);
void BindGUINatives(Script::NativeBinder& binder);
void BindGUIStyleNatives(Script::NativeBinder& binder);
void ConnectGUIToScripts();
