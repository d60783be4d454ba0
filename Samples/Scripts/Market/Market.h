/*
 * Declares the shop's state and the widgets it reads and writes. Public fields are those that
 * Describe registers by name; the basket's sums and the ledger's entries stay private. A lot comes
 * in through PutIntoBasket, while the private methods serve as callbacks or helpers.
 */
#pragma once
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Controls/UIProgressBar.h"
#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Scrolling/UIWrapContent.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Text/UITextList.h"

// Declared and not included, as a reference is all that is needed here. Lot.h does the same with
// Market, so neither header needs the other.
class Lot;

/// Keeps the market's basket, purse and ledger. The controls call it through callbacks that the level stores.
class Market : public UlmarEngine::ScriptBehaviour {
    template <class T> using Ref = UlmarEngine::Ref<T>;

public:
    static void Describe(UlmarEngine::Description<Market>& type);
    static constexpr int kBasketSize = 5;

    void PutIntoBasket(const Lot& lot);

    int coins = 250;
    // Lot checks a drop against this; the pictures of the wares go under `slots` instead.
    Ref<UlmarEngine::Transform> basket;
    Ref<UlmarEngine::Brix::UIWrapContent> lots;
    Ref<UlmarEngine::Brix::UIGrid> slots;
    Ref<UlmarEngine::Brix::UISprite> warePrefab;
    // `load` only shows how full the basket is, while `tip` is read as a share of the prices.
    Ref<UlmarEngine::Brix::UIProgressBar> load, tip;
    Ref<UlmarEngine::Brix::UILabel> purse, total, hint;
    Ref<UlmarEngine::Brix::UIButton> buyButton;
    Ref<UlmarEngine::Brix::UIInput> customer;
    // `byBoat` changes the ledger's line but not the price; `wrapped` changes the price.
    Ref<UlmarEngine::Brix::UIToggle> byBoat, wrapped;
    Ref<UlmarEngine::Brix::UITextList> ledger;

private:
    void Awake();
    void Start();
    void Buy();
    void EmptyBasket();
    void Greet();
    void ShowSums();
    int GetTotal() const;

    using Entry = UlmarEngine::Delegate<UlmarEngine::String()>;
    void Write(const Entry& entry); ///< into the ledger
    void OnLocalize();

    // The sum of prices leaves out tip and paper. Both numbers change together, and an empty
    // basket has 0 in each.
    int m_Wares = 0, m_Prices = 0;
    UlmarEngine::List<Entry> m_Entries; ///< each gives its line in the current language
};
