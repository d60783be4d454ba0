/*
 * Sends boats out and keeps the purse they fill. Start loads the saved coins and shows them;
 * SendBoat launches a boat and passes it this object; OnArrived books a boat's pay and saves the
 * sum. The number of boats at sea ties the two together, and Show brings the label and the button
 * up to date after each change.
 */
#include "Samples/Scripts/Harbour/Shipowner.h"
#include "SaveKit/KS9.h"
#include "ScriptCore/Format.h"
#include "Toolkit/Tweens/TweenScale.h"

using namespace UlmarEngine;
using SaveKit::KS9;

void Shipowner::Describe(Description<Shipowner>& type) {
    type.Class<ScriptBehaviour>("Shipowner");
    type.Field("fleet", &Shipowner::fleet);
    type.Field("course", &Shipowner::course);
    type.Field("speed", &Shipowner::speed);
    type.Field("coinsPerCatch", &Shipowner::coinsPerCatch);
    type.Field("sendButton", &Shipowner::sendButton);
    type.Field("purse", &Shipowner::purse);
    type.Field("splash", &Shipowner::splash);
    type.Field("shower", &Shipowner::shower);
    type.Method("Start", &Shipowner::Start);
    type.Method("SendBoat", &Shipowner::SendBoat);
    type.Method("OnArrived", &Shipowner::OnArrived);
}

void Shipowner::Start() {
    LoadCoins();
    Show();
}

/// Renames a damaged file to a name that is still free. Otherwise it would refuse every save; now the next save begins
/// a new file.
static void MoveAside(const String& file, const Exception& damage) {
    Debug::LogException(damage);
    String aside = file + ".damaged";
    // The first free name wins: harbour.sav.damaged, then harbour.sav.damaged2, then
    // harbour.sav.damaged3.
    for (int number = 2; KS9::Exists(aside); ++number) aside = file + ".damaged" + std::to_string(number);
    KS9::Rename(file, aside);
}

void Shipowner::LoadCoins() {
    try {
        // Without a saved record, or when loading throws, the assignment doesn't happen and the
        // coins stay at 0.
        if (KS9::Exists(kSavedCoins)) m_Coins = KS9::Load<int32_t>(kSavedCoins);
    } catch (const Exception& damage) { MoveAside(kSaveFile, damage); }
}

void Shipowner::SaveCoins() {
    try {
        KS9::Save(m_Coins, kSavedCoins);
    } catch (const SaveKit::KS9InvalidDataException& damage) { // another record's, as the coins could be loaded
        MoveAside(kSaveFile, damage);
        // The damaged file has been renamed by now, so this writes to a new one. An exception from
        // this second try leaves the method.
        KS9::Save(m_Coins, kSavedCoins);
    }
}

void Shipowner::SendBoat() {
    // The count of boats sent picks the prefab in turn: a fleet of three gives 0, 1, 2, 0. The
    // fleet must not be empty, as the remainder divides by its size.
    const Ref<Boat> boat =
        Instantiate(fleet[m_Sent++ % fleet.Count()], transform()->position(), transform()->rotation());
    boat->StartCoroutine(boat->Sail(course, speed, gameObject()));
    splash->Play();
    ++m_AtSea;
    Show();
}

void Shipowner::OnArrived() {
    constexpr float kSwollenScale = 1.5f, kSettleSeconds = 0.4f;
    --m_AtSea;
    m_Coins += coinsPerCatch;
    Show();
    shower->Play();
    // The purse jumps to its swollen size first, and the tween then brings it back to normal.
    purse->transform()->SetLocalScale(Vector3::one() * kSwollenScale);
    Brix::TweenScale::Begin(purse->gameObject(), kSettleSeconds, Vector3::one());
    // Saving comes last, so an exception from it can't keep the new sum from being shown.
    SaveCoins();
}

void Shipowner::Show() {
    purse->SetText(Format("{0} $", m_Coins));
    // With a fleet of three, the third launch disables the button and the next arrival enables it
    // again.
    sendButton->SetIsEnabled(m_AtSea < fleet.Count());
}
