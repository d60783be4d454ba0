// The harbour as a game: a button sends a boat out, and each that comes home fills the purse.
#include "Packer/Particles/ParticleEffects.h"
#include "Packer/SaveKit/SaveKitDefaults.h"
#include "Samples/Levels/Harbour/Harbour.h"
#include "Samples/Levels/Harbour/Pieces.h"
#include "Samples/Levels/Harbour/Sounds.h"
#include "Samples/Scripts/Harbour/Shipowner.h"
#include "Samples/Workshop/Screens/ThemedScreen.h"

using namespace Palette;
using namespace ParticleValues;

/// Drops that fly up once for each Play, and fall back.
static Ref<ParticleSystem> AddFountain(const Ref<Transform>& parent, const Color& color, float size, float speed) {
    const Ref<Transform> place = Place(parent, "Fountain");
    place->SetLocalRotation(Quaternion::Euler(-90, 0, 0));
    // Emits about 400 * 0.25 = 100 drops, then stops until it is played again. A life of speed / 5
    // is roughly the time that the fastest drop needs to rise and fall back under usual gravity: 1
    // second at speed 5, 1.8 at speed 9. Slower drops sink below the start before they vanish.
    return As<ParticleSystem>(AddParticleSystem(place, MakeParticleMaterial(ParticleBlend::AlphaBlended, MakeSoftDot()),
                                                {{"playOnAwake", false},
                                                 {"looping", false},
                                                 {"lengthInSec", 0.25f},
                                                 {"EmissionModule.rate", Constant(400)},
                                                 {"InitialModule.startLifetime", Constant(speed / 5)},
                                                 {"InitialModule.startSpeed", Between(speed / 2, speed)},
                                                 {"InitialModule.startSize", Between(size / 2, size)},
                                                 {"InitialModule.startColor", Solid(color)},
                                                 {"InitialModule.gravityModifier", 1}}));
}

/// The boats leave from the pier's head, round the harbour, and come back there.
static Ref<Shipowner> MakeFleet(const Ref<Transform>& scene) {
    // Serves as the owner's place and as the last mark, so the course ends where it began.
    const Vector3 berth(-1.5f, 0, -15);
    const Ref<Transform> place = Place(scene, "Shipowner", berth);
    place->SetLocalRotation(Quaternion::Euler(0, 100, 0));
    const Ref<Shipowner> owner = AddScript<Shipowner>(place);
    owner->fleet = {MakeBoatPrefab(kChalk, kOchre), MakeBoatPrefab(kNavy, kCoral), MakeBoatPrefab(kOchre, kChalk)};
    // The order of this list is the order of the course: out from the pier's head, round, and back
    // to the berth.
    for (const Vector3& mark : {Vector3(5.5f, 0, -13), {6.5f, 0, -3}, {1, 0, 1}, {-1.5f, 0, -6}, berth})
        owner->course.Add(Place(scene, "Mark", mark));
    // Both fountains hang on the owner's place at the berth: a low pale one of speed 5, and a gold
    // one with larger drops of speed 9.
    owner->splash = AddFountain(place, Rgb(0xF2FAFF), 0.45f, 5);
    owner->shower = AddFountain(place, Theme::kGold, 0.6f, 9);
    return owner;
}

void MakeFishing(const Ref<Transform>& scene) {
    const Ref<Transform> camera = MakeHarbour(scene, kAfternoon).camera;
    MakeHarbourSounds(scene, camera);
    PackSaveKitDefaults("Low tide at six");
    // The owner has to exist before the screen is built, because the heading and the button are
    // stored in its fields, and the button's click refers to it.
    const Ref<Shipowner> owner = MakeFleet(scene);

    ThemedScreen screen(scene, camera, ThemedScreen::kNarrowWidth);
    const Ref<Transform> card = screen.AddCard(screen.AddEdge(UIAnchor::Side::Top), "Purse", {0, -50, 150, 56});
    // Starts with no text. The owner keeps the reference, through which its script can write.
    owner->purse = screen.AddHeading(card, "", {0, 0, 130, 28});
    owner->sendButton = screen.AddButton(screen.AddEdge(UIAnchor::Side::Bottom), "Send a boat", {0, 60, 240, 56});
    // The method is stored by its name, so the compiler will not notice if SendBoat is renamed.
    // Change the text here along with the script.
    AddStoredCall(owner->sendButton->onClick, owner, "SendBoat");
}
