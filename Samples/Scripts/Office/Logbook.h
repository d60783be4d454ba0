#pragma once
#include "ScriptApi/UI/Controls/ScrollRect.h"
#include "ScriptApi/UI/Image.h"

/// The harbour office's list of the boats that came in. The controls call it through listeners that the level stores.
class Logbook : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Logbook>& type);

    UlmarEngine::Ref<UlmarEngine::UI::ScrollRect> list;
    UlmarEngine::Ref<UlmarEngine::GameObject> blankEntry; ///< an image for the cargo, then a text
    UlmarEngine::List<UlmarEngine::Ref<UlmarEngine::Sprite>> cargoes;
    int32_t cargo = 0;            ///< the next boat's, as an index of `cargoes`
    UlmarEngine::String boatName; ///< the next boat's; if empty, one from a fixed list

    void ChooseCargo(int32_t index) { cargo = index; }
    void ChooseName(const UlmarEngine::String& name) { boatName = name; }
    void LogArrival();
    void AddEntry(int32_t cargoIndex, UlmarEngine::String name);

private:
    void Start();

    int32_t m_EntryCount = 0;
};
