/*
 * Runs a small shop: lots go into a basket, a purchase takes their total from the purse, and a
 * ledger tells what happened. The total is never stored but worked out from the wares, the tip and
 * the wrapping whenever it is needed. What changes the basket or the purse ends in ShowSums, which
 * redraws everything that depends on them. Ledger lines are kept as functions, not as text, so
 * OnLocalize can write them all anew in another language.
 */
#include "Samples/Scripts/Market/Market.h"
#include "Samples/Scripts/Market/Lot.h"
#include "Toolkit/Localization/Localization.h"
#include "Toolkit/Utilities/BrixTools.h"

using namespace UlmarEngine;
using namespace UlmarEngine::Brix;

void Market::Describe(Description<Market>& type) {
    type.Class<ScriptBehaviour>("Market");
    type.Field("coins", &Market::coins);
    type.Field("basket", &Market::basket);
    type.Field("lots", &Market::lots);
    type.Field("slots", &Market::slots);
    type.Field("warePrefab", &Market::warePrefab);
    type.Field("load", &Market::load);
    type.Field("tip", &Market::tip);
    type.Field("purse", &Market::purse);
    type.Field("total", &Market::total);
    type.Field("hint", &Market::hint);
    type.Field("buyButton", &Market::buyButton);
    type.Field("customer", &Market::customer);
    type.Field("byBoat", &Market::byBoat);
    type.Field("wrapped", &Market::wrapped);
    type.Field("ledger", &Market::ledger);
    type.Method("Awake", &Market::Awake);
    type.Method("Start", &Market::Start);
    type.Method("Buy", &Market::Buy);
    type.Method("EmptyBasket", &Market::EmptyBasket);
    type.Method("Greet", &Market::Greet);
    type.Method("ShowSums", &Market::ShowSums);
    type.Method("OnLocalize", &Market::OnLocalize);
}

void Market::Awake() {
    lots->onInitializeItem = [](const Ref<GameObject>& row, int, int index) {
        // Index 0 shows lot 1, and index -1 shows lot 2.
        row->GetComponent<Lot>()->Show(1 - index); // downwards, the indices are negative
    };
}

void Market::Start() {
    ledger->Clear();
    Write([] { return Localization::Get("Opening"); });
    ShowSums();
}

void Market::Write(const Entry& entry) {
    // The function is kept for later changes of language, and called once now for the line to
    // show.
    m_Entries.Add(entry);
    ledger->Add(entry());
}

void Market::OnLocalize() {
    ledger->Clear();
    for (const Entry& entry : m_Entries) ledger->Add(entry());
}

void Market::PutIntoBasket(const Lot& lot) {
    // A full basket ignores further lots, whether they were tapped or dragged.
    if (m_Wares == kBasketSize) return;
    const Ref<GameObject> ware = BrixTools::AddChild(slots->gameObject(), warePrefab->gameObject());
    ware->GetComponent<UISprite>()->SetSpriteName(lot.GetWare());
    slots->Reposition();
    ++m_Wares;
    m_Prices += lot.GetPrice();
    ShowSums();
}

void Market::EmptyBasket() {
    BrixTools::DestroyChildren(slots->transform());
    // The sums come from these numbers and not from the pictures in the slots, so both must be
    // cleared together.
    m_Wares = m_Prices = 0;
    ShowSums();
}

// Called each time a line is written, so the word for a nameless customer follows the language
// too.
static String Address(const String& name) { return String::IsNullOrEmpty(name) ? Localization::Get("Stranger") : name; }

void Market::Buy() {
    // A total that equals the coins can still be paid. On a refusal the basket stays as it is.
    if (GetTotal() > coins) return Write([] { return Localization::Get("Too dear"); });
    coins -= GetTotal();
    // Name, price and delivery are captured as they are now, because the line may be written again
    // after the controls have changed. The delivery is kept as a key and looked up at each
    // writing.
    Write([name = customer->value(), price = GetTotal(), delivery = byBoat->value() ? "By boat" : "By cart"] {
        return Localization::Format("Bought", Address(name), price, Localization::Get(delivery));
    });
    // This must come after the last use of GetTotal, as it sets the numbers behind the total to
    // zero.
    EmptyBasket();
}

void Market::Greet() {
    Write([name = customer->value()] { return Localization::Format("Greeting", Address(name)); });
}

void Market::ShowSums() {
    purse->SetText(Format("{0} $", coins));
    total->SetText(Format("{0} $", GetTotal()));
    hint->SetEnabled(m_Wares == 0);
    // The cast keeps this from being a whole-number division: two wares fill the bar to 0.4.
    load->SetValue(float(m_Wares) / kBasketSize);
    buyButton->SetIsEnabled(m_Wares > 0);
}

/// Paper costs a coin for each ware.
int Market::GetTotal() const {
    // The tip is a share of the prices alone, and is rounded before the paper is added: prices of
    // 40 with a tip of 0.25 make 50, and three wrapped wares make it 53.
    return Mathf::RoundToInt(float(m_Prices) * (1 + tip->value())) + (wrapped->value() ? m_Wares : 0);
}
