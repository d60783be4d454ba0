#include "Packer/Hints/GameContents.h"
#include "Packer/Hints/PackingHints.h"
#include "Packer/ReferenceCollector.h"
#include "Runtime/Camera/GUI/GUIElement.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Physics/CharacterController.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include <algorithm>

static bool HearsAny(const Script::Type& type, std::initializer_list<const char*> messages) {
    return std::ranges::any_of(messages, [&](const char* name) { return type.FindMethod(name); });
}

static void AddPressHints(const GameContents& game, PackingHints& hints) {
    for (const auto& [script, owner] : game.FindScripts<UlmarEngine::ScriptBehaviour>())
        if (!HasBelow<Collider>(owner) && !HasBelow<Collider2D>(owner) && !owner.FindComponent<GUIElement>() &&
            HearsAny(script.GetType(), {"OnMouseDown", "OnMouseUp", "OnMouseClick", "OnMouseDrag", "OnMouseEnter"}))
            hints.Add("No collider, so these objects can't be pressed", owner.GetName());
}

/// The messages of contacts, and the hints for a game in which nothing can touch.
struct ContactMessages {
    std::initializer_list<const char*> names;
    std::string_view colliderHint, bodyHint;
};
constexpr ContactMessages kContactMessages = {
    {"OnTriggerEnter", "OnTriggerStay", "OnTriggerExit", "OnCollisionEnter", "OnCollisionStay", "OnCollisionExit"},
    "No collider, so the scripts of these objects hear of no contact",
    "No \"Rigidbody\" in the game, so these scripts hear of no contact"};
constexpr ContactMessages kContactMessages2D = {{"OnTriggerEnter2D", "OnTriggerStay2D", "OnTriggerExit2D",
                                                 "OnCollisionEnter2D", "OnCollisionStay2D", "OnCollisionExit2D"},
                                                "No 2D collider, so the scripts of these objects hear of no contact",
                                                "No \"Rigidbody2D\" in the game, so these scripts hear of no contact"};

template <class ColliderClass> static void AddContactHints(const GameContents& game, const ContactMessages& messages,
                                                           bool hasBody, PackingHints& hints) {
    for (const auto& [script, owner] : game.FindScripts<UlmarEngine::ScriptBehaviour>()) {
        if (!HearsAny(script.GetType(), messages.names)) continue;
        if (!HasBelow<ColliderClass>(owner))
            hints.Add(messages.colliderHint, owner.GetName());
        else if (!hasBody)
            hints.Add(messages.bodyHint, owner.GetName());
    }
}

static void AddParticleHitHints(const GameContents& game, PackingHints& hints) {
    const bool hasTellingParticles = std::ranges::any_of(game.Find<ParticleSystem>(), [](ParticleSystem* system) {
        const CollisionModule& collision = system->GetModules().collision;
        return collision.enabled && collision.collisionMessages;
    });
    if (hasTellingParticles) return;
    for (const auto& [script, owner] : game.FindScripts<UlmarEngine::ScriptBehaviour>())
        if (HearsAny(script.GetType(), {"OnParticleCollision"}))
            hints.Add("No particles have \"CollisionModule.collisionMessages\", so these scripts hear of no hit",
                      owner.GetName());
}

static void AddNetworkHints(const GameContents& game, PackingHints& hints) {
    ReferenceCollector observed;
    for (NetworkView* view : game.Find<NetworkView>()) observed.Visit(*view);
    for (const auto& [script, owner] : game.FindScripts<UlmarEngine::ScriptBehaviour>())
        if (HearsAny(script.GetType(), {"OnSerializeNetworkView"}) && owner.FindComponent<NetworkView>() &&
            std::ranges::find(observed.found, Unwrap<Object>(&script).GetInstanceID()) == observed.found.end())
            hints.Add("No \"NetworkView\" has these scripts as its \"m_Observed\", so other players don't hear of them",
                      owner.GetName());
}

void AddMessageHints(const GameContents& game, PackingHints& hints) {
    AddPressHints(game, hints);
    const bool hasBody = !game.Find<Rigidbody>().empty() || !game.Find<CharacterController>().empty();
    AddContactHints<Collider>(game, kContactMessages, hasBody, hints);
    AddContactHints<Collider2D>(game, kContactMessages2D, !game.Find<Rigidbody2D>().empty(), hints);
    AddParticleHitHints(game, hints);
    AddNetworkHints(game, hints);
}
