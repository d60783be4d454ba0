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
}

void Market::Awake() {
    lots->onInitializeItem = [](const Ref<GameObject>& row, int, int index) {
        row->GetComponent<Lot>()->Show(1 - index); // downwards, the indices are negative
    };
}

void Market::Start() {
    ledger->Clear();
    ledger->Add(Localization::Get("Opening"));
    ShowSums();
}

void Market::PutIntoBasket(const Lot& lot) {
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
    m_Wares = m_Prices = 0;
    ShowSums();
}

void Market::Buy() {
    if (GetTotal() > coins) return ledger->Add(Localization::Get("Too dear"));
    coins -= GetTotal();
    const String delivery = Localization::Get(byBoat->value() ? "By boat" : "By cart");
    ledger->Add(Localization::Format("Bought", GetCustomer(), GetTotal(), delivery));
    EmptyBasket();
}

void Market::Greet() { ledger->Add(Localization::Format("Greeting", GetCustomer())); }

void Market::ShowSums() {
    purse->SetText(Format("{0} $", coins));
    total->SetText(Format("{0} $", GetTotal()));
    hint->SetEnabled(m_Wares == 0);
    load->SetValue(float(m_Wares) / kBasketSize);
    buyButton->SetIsEnabled(m_Wares > 0);
}

/// Paper costs a coin for each ware.
int Market::GetTotal() const {
    return Mathf::RoundToInt(float(m_Prices) * (1 + tip->value())) + (wrapped->value() ? m_Wares : 0);
}

String Market::GetCustomer() const {
    return String::IsNullOrEmpty(customer->value()) ? Localization::Get("Stranger") : customer->value();
}
