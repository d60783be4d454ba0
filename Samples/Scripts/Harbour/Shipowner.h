#pragma once
#include "Samples/Scripts/Harbour/Boat.h"
#include "ScriptApi/Graphics/ParticleSystem.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Text/UILabel.h"

/// The player's part: sends boats out from its place, and keeps what they earn from one day to the next.
class Shipowner : public UlmarEngine::ScriptBehaviour {
    template <class T> using Ref = UlmarEngine::Ref<T>;

public:
    static void Describe(UlmarEngine::Description<Shipowner>& type);
    static constexpr const char *kSaveFile = "harbour.sav", *kSavedCoins = "harbour.sav?tag=coins&encrypt=true";

    UlmarEngine::List<Ref<Boat>> fleet; ///< prefabs, one for each boat that may be at sea
    UlmarEngine::List<Ref<UlmarEngine::Transform>> course;
    float speed = 5; ///< metres a second
    int32_t coinsPerCatch = 12;

    Ref<UlmarEngine::Brix::UIButton> sendButton;
    Ref<UlmarEngine::Brix::UILabel> purse;
    Ref<UlmarEngine::ParticleSystem> splash, shower;

private:
    void Start();
    void SendBoat();
    void OnArrived();
    void Show();
    void LoadCoins();
    void SaveCoins();

    int32_t m_Coins = 0, m_Sent = 0, m_AtSea = 0;
};
