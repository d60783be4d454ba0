#pragma once
#include "Runtime/Core/Report.h"
#include "Runtime/IMGUI/GUIContentRecord.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Textures/Texture.h"
#include "ScriptApi/IMGUI/GUIContent.h"

/// Passes a script's GUIContent to the engine for one call, without copying characters. It keeps the strings alive,
/// since laying text out can run scripts that change the content.
class BorrowedContent : public GUIContentRecord {
public:
    explicit BorrowedContent(const Script::Ref<UlmarEngine::GUIContent>& content)
        : BorrowedContent(content ? &*content : nullptr) {}
    explicit BorrowedContent(const UlmarEngine::GUIContent* content) {
        if (!content) {
            ReportWarning("GUIContent is null. Use GUIContent.none.");
            return;
        }
        m_Text = content->text();
        m_Tooltip = content->tooltip();
        text = m_Text.View();
        tooltip = m_Tooltip.View();
        image = Unwrap<Texture>(content->image());
    }

private:
    Script::String m_Text, m_Tooltip;
};
