/*
 * Fills a list with arrivals, newest at the top. Start enters a dozen invented ones, and
 * LogArrival enters the boat chosen through the controls. Both go through AddEntry, whose running
 * count sets the time of arrival and, where no name is given, the boat.
 */
#include "Samples/Scripts/Office/Logbook.h"
#include "ScriptApi/UI/Text/Text.h"
#include "ScriptCore/Format.h"

using namespace UlmarEngine;

static constexpr const char* kBoats[] = {"Petrel",      "Morning Star", "Two Sisters", "Puffin",
                                         "Good Intent", "Marigold",     "Kittiwake"};
static constexpr int kEntriesAtStart = 12, kFirstMinute = 6 * 60 + 5, kMinutesApart = 37, kMinutesADay = 24 * 60;

void Logbook::Describe(Description<Logbook>& type) {
    type.Class<ScriptBehaviour>("Logbook");
    type.Field("list", &Logbook::list);
    type.Field("blankEntry", &Logbook::blankEntry);
    type.Field("cargoes", &Logbook::cargoes);
    type.Field("cargo", &Logbook::cargo);
    type.Method("Start", &Logbook::Start);
    type.Method("ChooseCargo", &Logbook::ChooseCargo);
    type.Method("ChooseName", &Logbook::ChooseName);
    type.Method("LogArrival", &Logbook::LogArrival);
}

void Logbook::Start() {
    // Steps of five mix the cargoes: with three of them the order is 0, 2, 1, 0. There must be at
    // least one, as the remainder divides by their number.
    for (int i = 0; i < kEntriesAtStart; ++i) AddEntry(i * 5 % cargoes.Count(), nullptr);
}

void Logbook::LogArrival() {
    AddEntry(cargo, boatName);
    // 1 is the top of the list, where the new entry stands.
    list->SetVerticalNormalizedPosition(1);
}

void Logbook::AddEntry(int32_t cargoIndex, String name) {
    // The count hasn't gone up yet, so the first nameless boat is the Petrel, and the eighth entry
    // would be the Petrel again.
    if (String::IsNullOrEmpty(name)) name = kBoats[m_EntryCount % std::ssize(kBoats)];
    // Entries are 37 minutes apart: 6:05, 6:42, 7:19. Past midnight the clock starts over, so
    // 23:58 is followed by 0:35.
    const int minute = (kFirstMinute + kMinutesApart * m_EntryCount++) % kMinutesADay;
    const Ref<Transform> entry = Instantiate(blankEntry)->transform();
    entry->SetParent(list->content(), false);
    entry->SetAsFirstSibling();
    entry->GetChild(0)->GetComponent<UI::Image>()->SetSprite(cargoes[cargoIndex]);
    entry->GetChild(1)->GetComponent<UI::Text>()->SetText(
        Format("<b>{0}</b>\n<size=12><color=#6F675C>{1} at {2}:{3:D2}</color></size>", name,
               cargoes[cargoIndex]->name(), minute / 60, minute % 60));
}
