#include "Packer/Hints/GameContents.h"
#include "Packer/Hints/PackingHints.h"
#include "Runtime/UI/Canvas.h"
#include "ScriptApi/EventSystems/EventHandlers.h"
#include "ScriptApi/EventSystems/EventSystem.h"
#include "ScriptApi/UI/Controls/Selectable.h"
#include "ScriptApi/UI/Image.h"
#include "ScriptApi/UI/Text/Text.h"

using namespace UlmarEngine::EventSystems;

static void AddGraphicHints(const GameContents& game, PackingHints& hints) {
    for (const auto& [text, owner] : game.FindScripts<UlmarEngine::UI::Text>())
        if (!text.font()) hints.Add("No font, so these texts aren't shown", owner.GetName());
    for (const auto& [image, owner] : game.FindScripts<UlmarEngine::UI::Image>())
        if (image.type() == UlmarEngine::UI::Image::Type::Filled && !image.sprite())
            hints.Add("No sprite, so these filled images always look full", owner.GetName());
    if (game.Find<::UI::Canvas>().empty())
        for (const auto& [graphic, owner] : game.FindScripts<UlmarEngine::UI::Graphic>())
            hints.Add("No canvas in the game, so these texts and images aren't shown", owner.GetName());
}

static void AddHandlerHints(const GameContents& game, PackingHints& hints) {
    if (!game.FindScripts<EventSystem>().empty()) return;
    const auto addHandler = [&](auto& handler, const GameObject& owner) {
        // Some controls only show something, such as the hero's health.
        const auto* control = dynamic_cast<UlmarEngine::UI::Selectable*>(&handler);
        if (control && !control->interactable()) return;
        hints.Add("No event system in the game, so these objects answer to no press", owner.GetName());
    };
    for (const auto& [handler, owner] : game.FindScripts<IPointerDownHandler>()) addHandler(handler, owner);
    for (const auto& [handler, owner] : game.FindScripts<IPointerClickHandler>()) addHandler(handler, owner);
}

void AddCanvasHints(const GameContents& game, PackingHints& hints) {
    AddGraphicHints(game, hints);
    AddHandlerHints(game, hints);
}
