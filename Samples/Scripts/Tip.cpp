/*
 * Passes a control's tooltip text on to the shared tooltip.
 */
#include "Samples/Scripts/Tip.h"
#include "Toolkit/Controls/UITooltip.h"
#include "Toolkit/Localization/Localization.h"

using namespace UlmarEngine;

void Tip::Describe(Description<Tip>& type) {
    type.Class<ScriptBehaviour>("Tip");
    type.Field("key", &Tip::key);
    type.Method("OnTooltip", &Tip::OnTooltip);
}

// The key is looked up at each showing, so the text follows the language.
void Tip::OnTooltip(bool show) { Brix::UITooltip::Show(show ? Brix::Localization::Get(key) : ""); }
