#pragma once
#include "Runtime/Device/Keyboard.h"

/// Stands for the device's on-screen keyboard while it exists. A test types by writing `text`.
struct ScreenKeyboard final : IKeyboard {
    ScreenKeyboard() { installed = this; }
    void Show(const KeyboardOptions& options, const std::string& first) override {
        text = first, isActive = true, isSecure = options.secure;
    }
    void Hide() override { isActive = false; }
    void SetText(const std::string& typed) override { text = typed; }
    std::string GetText() override { return text; }
    bool IsActive() override { return isActive; }
    bool IsDone() override { return !isActive; }
    bool WasCanceled() override { return isCanceled; }
    void UpdateInputHidden() override {}

    std::string text;
    bool isActive = false, isCanceled = false, isSecure = false;
};
