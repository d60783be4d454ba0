/*
 * Fills a row of the market's list from a lot number, and hands the lot to the market when it is
 * clicked or dropped on the basket. The number is the row's whole state: ware, picture, texts and
 * price follow from it. So Show can be called again at any time, for another lot or for another
 * language.
 */
#include "Samples/Scripts/Market/Lot.h"
#include "Samples/Scripts/Market/Market.h"
#include "Toolkit/Localization/Localization.h"
#include "Toolkit/Utilities/BrixTools.h"

using namespace UlmarEngine;
using namespace UlmarEngine::Brix;

static constexpr const char* kWares[] = {"Wine", "Herring", "Apples", "Cheese", "Bread", "Lemons"};

void Lot::Describe(Description<Lot>& type) {
    type.Class<UIDragDropItem>("Lot");
    type.Field("number", &Lot::number);
    type.Field("market", &Lot::market);
    type.Field("picture", &Lot::picture);
    type.Field("title", &Lot::title);
    type.Field("subtitle", &Lot::subtitle);
    type.Field("price", &Lot::price);
    type.Method("OnLocalize", &Lot::OnLocalize);
    type.Method("OnClick", &Lot::OnClick);
}

// The wares repeat every six lots: lot 1 is Herring, lot 6 is Wine and lot 7 is Herring again.
const char* Lot::GetWare() const { return kWares[size_t(number) % std::size(kWares)]; }
// The product is taken before the remainder, so lot 4 costs 3 + 28 % 23 = 8. For lots numbered
// from 1, prices stay between 3 and 25.
int Lot::GetPrice() const { return 3 + number * 7 % 23; }

void Lot::Show(int lotNumber) {
    number = lotNumber;
    picture->SetSpriteName(GetWare());
    title->SetText(Localization::Get(GetWare()));
    subtitle->SetText(Localization::Format("Lot", number));
    price->SetText(Format("{0} $", GetPrice()));
}

void Lot::OnEnable() {
    UIDragDropItem::OnEnable();
    OnLocalize(); // a row that is out of sight sleeps through a change of language
}

void Lot::OnClick() { market->PutIntoBasket(*this); }

void Lot::OnDragDropRelease(const Ref<GameObject>& surface) {
    // A release over nothing brings a null surface, which must be ruled out before its transform
    // is asked for. The base class hears of the release whether or not the lot went into the
    // basket.
    if (surface && BrixTools::IsChild(market->basket, surface->transform())) market->PutIntoBasket(*this);
    UIDragDropItem::OnDragDropRelease(surface);
}
