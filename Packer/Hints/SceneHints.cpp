/*
 * Reports objects that are in the game but can't be seen, heard, touched or found as they are set
 * up. AddSceneHints runs the checks for pictures, navigation and layers, then looks at sounds and
 * flat boxes itself. Many checks ask whether a kind of component is missing from the whole game,
 * others whether a partner is missing on the same object. No check uses another's result, so one
 * can be added or moved alone.
 */
#include "Packer/Hints/GameContents.h"
#include "Packer/Hints/PackingHints.h"
#include "Packer/ReferenceCollector.h"
#include "Runtime/Audio/AudioListener.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Effects/Flare.h"
#include "Runtime/Camera/Effects/FlareLayer.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Cloth/ClothRenderer.h"
#include "Runtime/Cloth/InteractiveCloth.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/MeshRenderers/LocalBounds.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Navigation/NavMesh.h"
#include "Runtime/Navigation/NavMeshAgent.h"
#include "Runtime/Objects/Managers/TagManager.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics2D/Colliders/BoxCollider2D.h"
#include "Runtime/Solver2D/Shapes/PolygonShape.h"
#include "ScriptApi/Terrain/Terrain.h"
#include "Toolkit/Core/UIWidget.h"
#include <algorithm>

// The light is searched through the references it holds. IDs that resolve to another type cast to
// null and don't count.
static bool HasFlare(Light& light) {
    ReferenceCollector references;
    references.Visit(light);
    return std::ranges::any_of(references.found, [](InstanceID id) { return DynamicCast<Flare>(PPtrToObject(id)); });
}

/// A new agent's offset fits a mesh around its origin, such as a capsule. One that stands on its origin would hover.
static bool HoversAsItWasAdded(const NavMeshAgent& agent) {
    constexpr float kSeenGap = 0.05f; // metres
    AABB figure;
    // The bounds come first, because the later tests read the figure that they fill in. A mesh
    // from y = 0 to 2 with an offset of 2 has its feet at 2 + 0 = 2 and is reported; a capsule
    // from -1 to 1 with an offset of 1 has them at 1 - 1 = 0 and isn't. An offset that differs at
    // all from the top gives no hint.
    return CalculateLocalBoundsFromRendererOrMesh(*agent.GetGameObject(), figure) &&
           agent.GetBaseOffset() == figure.GetMax().y && agent.GetBaseOffset() + figure.GetMin().y > kSeenGap;
}

/// A box that is scaled to 0 doesn't count: it will pop up later.
static bool IsTooThin(const BoxCollider2D& box) {
    // The scale of the parents counts too, so a box of size 1 under a scale of 0.01 is judged as
    // 0.01 wide.
    const Vector3f scale = box.GetGameObject()->GetTransform()->GetLossyScale();
    const Vector2f size{box.GetSize().x * scale.x, box.GetSize().y * scale.y};
    const Vector2f corners[] = {{}, {size.x, 0}, size, {0, size.y}};
    return size.x != 0 && size.y != 0 && !Solver2D::IsValidPolygonShape(corners);
}

static void AddPictureHints(const GameContents& game, PackingHints& hints) {
    if (game.Find<Camera>().empty()) {
        constexpr const char* kHint = "No camera in the game, so these objects aren't seen";
        for (const Renderer* renderer : game.Find<Renderer>()) hints.Add(kHint, renderer->GetName());
        // Terrains and widgets are scripts, so they need searches of their own beside the one for
        // renderers.
        for (const auto& [terrain, owner] : game.FindScripts<UlmarEngine::Terrain>()) hints.Add(kHint, owner.GetName());
        for (const auto& [widget, owner] : game.FindScripts<UlmarEngine::Brix::UIWidget>())
            hints.Add(kHint, owner.GetName());
    }
    for (const MeshRenderer* renderer : game.Find<MeshRenderer>())
        if (!renderer->GetGameObject()->FindComponent<MeshFilter>())
            hints.Add("No \"MeshFilter\" beside the \"MeshRenderer\", so these objects aren't shown",
                      renderer->GetName());
    // A mesh may be there for its collider, so either a collider or a renderer of any kind keeps
    // the object from being reported.
    for (const MeshFilter* filter : game.Find<MeshFilter>())
        if (const GameObject& owner = *filter->GetGameObject();
            !owner.FindComponent<Renderer>() && !owner.FindComponent<Collider>())
            hints.Add("No \"MeshRenderer\" beside the \"MeshFilter\", so these objects aren't shown", owner.GetName());
    for (const Ulmar::InteractiveCloth* cloth : game.Find<Ulmar::InteractiveCloth>())
        if (!cloth->GetGameObject()->FindComponent<ClothRenderer>())
            hints.Add("No \"ClothRenderer\" beside the \"InteractiveCloth\", so nobody sees these cloths move",
                      cloth->GetName());
    // One layer anywhere in the game is enough to silence this, whichever object it is on.
    if (game.Find<FlareLayer>().empty())
        for (Light* light : game.Find<Light>())
            if (HasFlare(*light))
                hints.Add("No \"FlareLayer\" beside a camera, so the flares of these lights aren't shown",
                          light->GetName());
}

static void AddNavigationHints(const GameContents& game, PackingHints& hints) {
    if (game.Find<NavMesh>().empty())
        for (const NavMeshAgent* agent : game.Find<NavMeshAgent>())
            hints.Add("No navigation mesh in the game, as SetLevelNavMesh makes it, so these agents can't walk",
                      agent->GetName());
    for (const NavMeshAgent* agent : game.Find<NavMeshAgent>())
        if (HoversAsItWasAdded(*agent))
            hints.Add(
                "These agents hover until \"m_BaseOffset\" says how far their feet are below their origin, such as 0",
                agent->GetName());
}

static void AddLayerHints(PackingHints& hints) {
    for (int layer = 0; layer < TagManager::kLayerCount; ++layer)
        if (const std::string& name = GetTagManager().NameOfLayer(layer);
            !name.empty() && GetTagManager().LayerFromName(name) != layer)
            hints.Add("An earlier layer has this name already, so scripts don't find these ones by it",
                      name + " (" + std::to_string(layer) + ")");
}

void AddSceneHints(const GameContents& game, PackingHints& hints) {
    AddPictureHints(game, hints);
    AddNavigationHints(game, hints);
    AddLayerHints(hints);
    if (game.Find<AudioListener>().empty())
        for (const AudioSource* source : game.Find<AudioSource>())
            hints.Add("No \"AudioListener\" in the game, so these sounds aren't heard", source->GetName());
    for (const BoxCollider2D* box : game.Find<BoxCollider2D>())
        if (IsTooThin(*box))
            hints.Add("Thinner than 0.05, so nothing touches these \"BoxCollider2D\"s", box->GetName());
}
