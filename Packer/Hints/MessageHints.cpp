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

void AddMessageHints(const GameContents& game, PackingHints& hints) {
    const bool hasBody = !game.Find<Rigidbody>().empty() || !game.Find<CharacterController>().empty();
    const bool hasBody2D = !game.Find<Rigidbody2D>().empty();
    const bool hasTellingParticles = std::ranges::any_of(game.Find<ParticleSystem>(), [](ParticleSystem* system) {
        const CollisionModule& collision = system->GetModules().collision;
        return collision.enabled && collision.collisionMessages;
    });
    ReferenceCollector observed;
    for (NetworkView* view : game.Find<NetworkView>()) observed.Visit(*view);

    for (const auto& [script, owner] : game.FindScripts<UlmarEngine::ScriptBehaviour>()) {
        const Script::Type& type = script.GetType();
        const std::string name = owner.GetName();
        const bool has3D = HasBelow<Collider>(owner), has2D = HasBelow<Collider2D>(owner);
        if (!has3D && !has2D && !owner.FindComponent<GUIElement>() &&
            HearsAny(type, {"OnMouseDown", "OnMouseUp", "OnMouseClick", "OnMouseDrag", "OnMouseEnter"}))
            hints.Add("No collider, so these objects can't be pressed", name);
        if (!(has3D && hasBody) && HearsAny(type, {"OnTriggerEnter", "OnTriggerStay", "OnTriggerExit",
                                                   "OnCollisionEnter", "OnCollisionStay", "OnCollisionExit"}))
            hints.Add(has3D ? "No \"Rigidbody\" in the game, so these scripts hear of no contact"
                            : "No collider, so the scripts of these objects hear of no contact",
                      name);
        if (!(has2D && hasBody2D) && HearsAny(type, {"OnTriggerEnter2D", "OnTriggerStay2D", "OnTriggerExit2D",
                                                     "OnCollisionEnter2D", "OnCollisionStay2D", "OnCollisionExit2D"}))
            hints.Add(has2D ? "No \"Rigidbody2D\" in the game, so these scripts hear of no contact"
                            : "No 2D collider, so the scripts of these objects hear of no contact",
                      name);
        if (!hasTellingParticles && HearsAny(type, {"OnParticleCollision"}))
            hints.Add("No particles have \"CollisionModule.collisionMessages\", so these scripts hear of no hit", name);
        if (HearsAny(type, {"OnSerializeNetworkView"}) && owner.FindComponent<NetworkView>() &&
            std::ranges::find(observed.found, Unwrap<Object>(&script).GetInstanceID()) == observed.found.end())
            hints.Add("No \"NetworkView\" has these scripts as its \"m_Observed\", so other players don't hear of them",
                      name);
    }
}
