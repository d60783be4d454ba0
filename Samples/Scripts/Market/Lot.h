#pragma once
#include "Toolkit/Dragging/UIDragDropItem.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Text/UILabel.h"

class Market;

/// A row of the market's list. A few rows show all the lots in turn; a copy of one is what a finger carries to the
/// basket, and a tap puts it there at once.
class Lot : public UlmarEngine::Brix::UIDragDropItem {
public:
    static void Describe(UlmarEngine::Description<Lot>& type);
    static constexpr int kCount = 1000;

    void Show(int lotNumber);
    const char* GetWare() const; ///< names its sprite, and its text in the language table
    int GetPrice() const;

    int number = 1;
    UlmarEngine::Ref<Market> market;
    UlmarEngine::Ref<UlmarEngine::Brix::UISprite> picture;
    UlmarEngine::Ref<UlmarEngine::Brix::UILabel> title, subtitle, price;

private:
    void OnEnable() override;
    void OnLocalize() { Show(number); }
    void OnClick();
    void OnDragDropRelease(const UlmarEngine::Ref<UlmarEngine::GameObject>& surface) override;
};
