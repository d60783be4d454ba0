#include "Platform/App/SteppedMachine.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Services/Application.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/ToolkitControls/ControlsWorld.h"
#include "Toolkit/Arranging/UITable.h"
#include "Toolkit/Controls/UISlider.h"
#include "Toolkit/Controls/UITooltip.h"
#include "Toolkit/Examples/Interface/ChatInput.h"
#include "Toolkit/Examples/Interface/DownloadTexture.h"
#include "Toolkit/Examples/Interface/EnvelopContent.h"
#include "Toolkit/Examples/Interface/LoadLevelOnClick.h"
#include "Toolkit/Examples/Interface/OpenURLOnClick.h"
#include "Toolkit/Examples/Interface/Tutorial5.h"
#include "Toolkit/Examples/Interface/TypewriterEffect.h"
#include "Toolkit/Examples/Interface/UISliderColors.h"
#include "Toolkit/Examples/Inventory/EquipItems.h"
#include "Toolkit/Examples/Inventory/InvAttachmentPoint.h"
#include "Toolkit/Examples/Inventory/InvDatabase.h"
#include "Toolkit/Examples/Inventory/InvEquipment.h"
#include "Toolkit/Examples/Inventory/UICursor.h"
#include "Toolkit/Examples/Inventory/UIEquipmentSlot.h"
#include "Toolkit/Examples/Inventory/UIItemStorage.h"
#include "Toolkit/Examples/Inventory/UIStorageSlot.h"
#include "Toolkit/Examples/Motion/LagPosition.h"
#include "Toolkit/Examples/Motion/LagRotation.h"
#include "Toolkit/Examples/Motion/LookAtTarget.h"
#include "Toolkit/Examples/Motion/PanWithMouse.h"
#include "Toolkit/Examples/Motion/Spin.h"
#include "Toolkit/Examples/Motion/SpinWithMouse.h"
#include "Toolkit/Examples/Motion/WindowAutoYaw.h"
#include "Toolkit/Examples/Motion/WindowDragTilt.h"
#include "Toolkit/Images/UITexture.h"
#include "Toolkit/Localization/Localization.h"
#include "Toolkit/Localization/UILocalize.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Text/UITextList.h"
#include "Toolkit/Tweens/TweenScale.h"
#include <fstream>

using Slot = InvBaseItem::Slot;
using Quality = InvGameItem::Quality;

struct Inventory : ControlsWorld {
    Inventory() {
        using enum InvStat::Identifier;
        database->databaseID = 3;
        for (const auto& design : {sword, boots}) {
            design->iconAtlas = atlas;
            database->items.Add(design);
        }
        sword->id16 = 7;
        sword->name = "Sword";
        sword->slot = Slot::Weapon;
        sword->iconName = "Red";
        sword->attachment = AddObject();
        sword->stats = {{Mana, InvStat::Modifier::Added, -2},
                        {Strength, InvStat::Modifier::Percent, 5},
                        {Agility, InvStat::Modifier::Added, 1},
                        {Damage, InvStat::Modifier::Added, 4},
                        {Agility, InvStat::Modifier::Added, 2}};
        boots->slot = Slot::Boots;
    }
    static constexpr int kSwordID = 196615;
    Ref<InvDatabase> database = Add<InvDatabase>();
    Ref<InvBaseItem> sword = New<InvBaseItem>(), boots = New<InvBaseItem>();
    Ref<InvEquipment> equipment = Add<InvEquipment>();
};

TEST_F(Inventory, ItemsAreFoundAndTheirTooltipsListScaledStats) {
    EXPECT_EQ(InvDatabase::FindItemID(sword), kSwordID);
    EXPECT_EQ(InvDatabase::FindByName("Sword"), sword);
    const Ref<InvGameItem> item = New<InvGameItem>(kSwordID);
    item->itemLevel = 25;
    EXPECT_EQ(item->statMultiplier(), 0.375f);
    item->quality = Quality::Broken;
    EXPECT_THAT(item->CalculateStats(), IsEmpty());
    item->quality = Quality::Legendary;
    item->itemLevel = 50;
    equipment->Equip(item);

    const Ref<UITooltip> tooltip = Add<UITooltip>();
    tooltip->text = AddLabel("");
    const Ref<UIEquipmentSlot> slot = AddControl<UIEquipmentSlot>();
    slot->equipment = equipment;
    slot->slot = Slot::Weapon;
    RunFrames();
    UICamera::ShowTooltip(slot->gameObject());
    EXPECT_EQ(BrixText::StripSymbols(tooltip->text->text()),
              "Legendary Sword\nLevel 50 Weapon\n+12 Damage\n+9 Agility\n+15% Strength\n-6 Mana");

    database->gameObject()->SetActive(false);
    EXPECT_FALSE(InvDatabase::FindByID(kSwordID));
}

TEST_F(Inventory, EquipItemsEquipsAtTheStartAndAttachmentsAreShown) {
    const Ref<InvAttachmentPoint> hand = Add<InvAttachmentPoint>({}, equipment->gameObject());
    hand->slot = Slot::Weapon;
    const Ref<EquipItems> dresser = equipment->gameObject()->AddComponent<EquipItems>();
    dresser->itemIDs = {kSwordID, 99};
    RunFrames(2);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("99")));
    EXPECT_FALSE(dresser);
    EXPECT_TRUE(equipment->HasEquipped(Slot::Weapon));
    EXPECT_EQ(hand->transform()->childCount(), 1);
    EXPECT_EQ(equipment->Unequip(Slot::Weapon)->baseItem(), sword);
    RunFrames();
    EXPECT_EQ(hand->transform()->childCount(), 0);
}

TEST_F(Inventory, WhatAHiddenHeroPutsOnIsSeenWhenHeIsShown) {
    const Ref<InvAttachmentPoint> hand = Add<InvAttachmentPoint>({}, equipment->gameObject());
    hand->slot = Slot::Weapon;
    equipment->gameObject()->SetActive(false); // during a cut-scene, while a save is loaded
    equipment->Equip(New<InvGameItem>(kSwordID));
    equipment->gameObject()->SetActive(true);
    EXPECT_EQ(hand->transform()->childCount(), 1);
}

TEST_F(Inventory, ASlotRefusesAnItemOfAnotherKindWhichStaysOnTheCursor) {
    const Ref<UIItemStorage> storage = Add<UIItemStorage>({-240, 160});
    storage->slotTemplate = AddControl<UIStorageSlot>({1000, 0}, {40, 40})->gameObject();
    storage->spacing = 50;
    storage->background = AddWidget({}, {2, 2});
    const Ref<InvGameItem> item = New<InvGameItem>(kSwordID);
    storage->Replace(5, item);
    for (const auto& [slot, x] : {std::pair{Slot::Boots, 0.0f}, {Slot::Weapon, 100.0f}}) {
        const Ref<UIEquipmentSlot> view = AddControl<UIEquipmentSlot>({x, -100});
        view->equipment = equipment;
        view->slot = slot;
    }
    const Ref<UICursor> replaced = Add<UICursor>(), cursor = AddSprite("Blue")->gameObject()->AddComponent<UICursor>();
    UlmarEngine::Object::DestroyImmediate(replaced);
    RunFrames(3);
    EXPECT_EQ(storage->transform()->childCount(), 8);
    EXPECT_EQ(storage->background->transform()->localScale(), Vector3(220, 120, 0));

    LiftFinger(Swipe({-155, 75}, {0, -100}));
    EXPECT_FALSE(storage->GetItem(5));
    EXPECT_EQ(SpriteOf(cursor)->spriteName(), "Red") << "the slot for boots must refuse a sword";
    const Ref<UICursor> nextLevels = AddSprite("Blue")->gameObject()->AddComponent<UICursor>();
    RunFrames();
    EXPECT_EQ(SpriteOf(nextLevels)->spriteName(), "Red") << "a new cursor must show what is carried";
    Tap({100, -100});
    EXPECT_EQ(equipment->GetItem(Slot::Weapon), item);
    EXPECT_EQ(SpriteOf(nextLevels)->spriteName(), "Blue");
}

TEST_F(Inventory, AFingerThatSlipsOntoAFullSlotLeavesItsItemThere) {
    const Ref<UIItemStorage> storage = Add<UIItemStorage>();
    const Ref<UIStorageSlot> slot = AddControl<UIStorageSlot>({100, 0});
    slot->storage = storage;
    storage->Replace(0, New<InvGameItem>(kSwordID));
    AddTouchable({-100, 0});
    RunFrames(3);
    LiftFinger(Swipe({-100, 0}, {100, 0}));
    EXPECT_TRUE(storage->GetItem(0));
}

using Examples = ControlsWorld;

TEST_F(Examples, TheTypewriterPausesAfterSentencesAndSkipsMarkup) {
    const Ref<UILabel> label = AddLabel("1.5[FF0000]m. Go");
    const Ref<TypewriterEffect> effect = label->gameObject()->AddComponent<TypewriterEffect>();
    effect->charsPerSecond = 10;
    effect->delayOnPeriod = 1;
    effect->keepFullDimensions = true;
    RunFrames();
    EXPECT_EQ(label->text(), "1[00].5[FF0000]m. Go");
    effect->keepFullDimensions = false;
    RunSeconds(0.34);
    EXPECT_EQ(label->text(), "1.5[FF0000]m");
    RunSeconds(1);
    EXPECT_EQ(label->text(), "1.5[FF0000]m.");
    Log(effect->onFinished, "end");
    effect->SetEnabled(false);
    EXPECT_EQ(label->text(), "1.5[FF0000]m. Go");
    EXPECT_THAT(log, ElementsAre("end"));

    RunSeconds(5);
    effect->fadeInTime = 0.2f;
    effect->SetEnabled(true);
    RunFrames(7);
    EXPECT_THAT(label->text().Utf8(), testing::MatchesRegex(R"(\[B.\]1\[[1-3].\]\.)"));
}

TEST_F(Examples, TheTypewriterTypesASymbolAtOnceAndHidesARestThatHasAlphaCodes) {
    const Ref<UILabel> label = AddLabel(":) a[80]b[FF]c");
    label->gameObject()->AddComponent<TypewriterEffect>()->keepFullDimensions = true;
    RunFrames();
    EXPECT_EQ(label->text(), ":)[00] abc");
}

TEST_F(Examples, ATextDoesNotFlashUpBeforeItIsTyped) {
    const Ref<UILabel> label = AddLabel("Ahoy");
    label->gameObject()->AddComponent<TypewriterEffect>();
    for (int visit = 0; visit < 2; ++visit) {
        label->gameObject()->SetActive(false);
        UICamera::onCustomInput = [&] { label->gameObject()->SetActive(true); }; // too late for this frame's update
        RunFrames();
        EXPECT_FALSE(label->hasVertices());
        RunFrames();
        EXPECT_TRUE(label->hasVertices());
    }
}

TEST_F(Examples, TheTypewritersFinishHandlerCanBeginTheNextText) {
    const Ref<UILabel> label = AddLabel("ab");
    const Ref<TypewriterEffect> effect = label->gameObject()->AddComponent<TypewriterEffect>();
    EventDelegate::Add(effect->onFinished, [&] {
        log.push_back(label->text().Utf8());
        label->SetText(log.size() == 1 ? "next" : "!");
        effect->ResetToBeginning();
    });
    RunSeconds(1);
    EXPECT_THAT(log, ElementsAre("ab", "next"));
    EXPECT_EQ(label->text(), "!");
}

TEST_F(Examples, ATextThatAHandlerBeginsDuringFinishIsTypedCompletely) {
    const Ref<UILabel> label = AddLabel("first");
    const Ref<TypewriterEffect> effect = label->gameObject()->AddComponent<TypewriterEffect>();
    const auto beginNext = [&] {
        label->SetText("next");
        effect->ResetToBeginning();
    };
    for (const bool hides : {true, false}) {
        SCOPED_TRACE(hides);
        effect->ResetToBeginning();
        EventDelegate::Add(effect->onFinished, beginNext, true);
        if (hides) {
            effect->SetEnabled(false);
            effect->SetEnabled(true);
        } else {
            effect->ResetToBeginning();
        }
        RunSeconds(1);
        EXPECT_EQ(label->text(), "next");
    }
}

TEST_F(Examples, ATextThatIsSetWhileTheLastIsTypedIsTypedInstead) {
    const Ref<UILabel> label = AddLabel("A long story");
    const Ref<TypewriterEffect> effect = label->gameObject()->AddComponent<TypewriterEffect>();
    RunFrames(5);
    label->SetText("Eine lange Geschichte"); // as another language does
    RunFrames();
    EXPECT_EQ(label->text(), "E");
    label->SetText("");
    RunSeconds(1);
    label->SetText("And so on");
    RunFrames();
    EXPECT_EQ(label->text(), "A");
    label->SetText("The next");
    effect->ResetToBeginning();
    RunSeconds(1);
    EXPECT_EQ(label->text(), "The next");
}

TEST_F(Examples, ATextIsTypedOnceItsLabelHasRoom) {
    const Ref<UILabel> label = AddLabel("At last");
    label->SetOverflowMethod(UILabel::Overflow::ClampContent);
    label->SetWidth(200);
    label->SetHeight(2);
    const Ref<TypewriterEffect> effect = label->gameObject()->AddComponent<TypewriterEffect>();
    RunSeconds(1);
    EXPECT_TRUE(effect->isActive());
    label->SetHeight(100);
    RunFrames();
    EXPECT_EQ(label->text(), "A");
}

TEST_F(Examples, ATypedTextWrapsAnewWhenItsSizeChanges) {
    const Ref<UILabel> label = AddLabel("The storm has taken my cart, my hat and my good mood");
    label->SetOverflowMethod(UILabel::Overflow::ResizeHeight);
    const Ref<TypewriterEffect> effect = label->gameObject()->AddComponent<TypewriterEffect>();
    label->SetWidth(60);
    for (const bool isSkipped : {false, true}) {
        effect->ResetToBeginning();
        if (isSkipped) effect->Finish();
        RunSeconds(5);
        const int narrowHeight = label->height();
        label->SetWidth(1000);
        RunFrames();
        EXPECT_LT(label->height(), narrowHeight / 2) << isSkipped;
        label->SetWidth(60);
        RunFrames();
    }
}

TEST_F(Examples, ATypedTextFollowsTheWidthOfItsWindowAsThatIsStretched) {
    const Ref<UILabel> label = AddLabel("The storm has taken my cart");
    label->SetOverflowMethod(UILabel::Overflow::ResizeHeight);
    label->SetWidth(2);
    label->gameObject()->AddComponent<TypewriterEffect>();
    RunSeconds(0.6);
    label->SetWidth(1000);
    RunFrames();
    EXPECT_EQ(label->text(), String("The storm has taken my cart").Substring(0, label->text().Length()));
    EXPECT_GT(label->text().Length(), 5);
}

TEST_F(Examples, ASliderSetsAColourAndTweenDurations) {
    const Ref<UISlider> slider = AddControl<UISlider>();
    const Ref<UISliderColors> colors = slider->gameObject()->AddComponent<UISliderColors>();
    colors->sprite = SpriteOf(slider);
    colors->sprite->SetAlpha(0.5f);
    const Ref<Tutorial5> tutorial = Add<Tutorial5>();
    const Ref<TweenScale> tween = Add<TweenScale>({}, tutorial->gameObject());
    EventDelegate::Add(slider->onChange, New<EventDelegate>(tutorial, "SetDurationToCurrentProgress"));
    RunFrames();
    EXPECT_EQ(colors->sprite->color(), Color(0, 1, 0, 0.5f));
    slider->SetValue(0.75f);
    RunFrames();
    EXPECT_EQ(colors->sprite->color().r, 0.5f);
    EXPECT_EQ(tween->duration, 0.875f);
}

TEST_F(Examples, ChatInputStripsMarkup) {
    const Ref<UIInput> input = AddControl<UIInput>();
    input->label = AddLabel("");
    const Ref<ChatInput> chat = input->gameObject()->AddComponent<ChatInput>();
    chat->textList = Add<UITextList>();
    chat->textList->textLabel = AddLabel("");
    RunFrames();
    input->SetValue("[FF0000]Ahoy");
    chat->OnSubmit();
    EXPECT_EQ(chat->textList->paragraphs()[0].text, "Ahoy");
    EXPECT_EQ(input->value(), "");
}

TEST_F(Examples, EnvelopContentFitsSiblingsButRefusesAParent) {
    const Ref<GameObject> window = AddObject(), content = AddObject({10, 0}, window);
    content->AddComponent<UITable>(); // it lays out once there is space
    AddWidget({0, 0}, {20, 20}, content);
    const Ref<UIWidget> text = AddWidget({0, 0}, {50, 40}, content);
    AddWidget({}, {50, 40}, text->gameObject())->SetAnchor(text->gameObject());
    const Ref<EnvelopContent> envelope = AddControl<EnvelopContent>({}, {60, 40}, window);
    envelope->targetRoot = content->transform();
    envelope->padLeft = -10;
    window->transform()->SetLocalScale({}); // it grows from nothing
    RunFrames();
    window->transform()->SetLocalScale(Vector3::one());
    RunFrames(2);
    EXPECT_EQ(SpriteOf(envelope)->localSize(), Vector2(80, 40));
    EXPECT_EQ(PlaceOf(envelope), Vector3(40, -20, 0));
    text->SetWidth(30); // what is anchored to it follows at once
    envelope->Execute();
    EXPECT_EQ(SpriteOf(envelope)->localSize(), Vector2(70, 40));
    envelope->targetRoot = root->transform();
    envelope->Execute();
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("part of")));
}

TEST_F(Examples, ATableAndItsBackgroundMakeRoomForTheLocalisedTextsOfALevel) {
    Localization::loadFunction = [](const String&) {
        const std::string_view table = "KEY,English\nTale,Once\\nupon\\na time\n";
        return Bytes(table.begin(), table.end());
    };
    const Ref<EnvelopContent> envelope = AddControl<EnvelopContent>();
    const Ref<UITable> table = Add<UITable>();
    table->columns = 1;
    envelope->targetRoot = table->transform();
    for (int i = 0; i < 2; ++i) {
        const Ref<UILabel> row = AddLabel("Tale", table->gameObject());
        row->SetOverflowMethod(UILabel::Overflow::ResizeHeight);
        row->gameObject()->AddComponent<UILocalize>();
    }
    RunFrames(2);
    const int height = table->GetComponentInChildren<UILabel>()->height();
    EXPECT_EQ(height, 3 * font->defaultSize());
    EXPECT_EQ(PlaceOf(table->transform()->GetChild(0)).y - PlaceOf(table->transform()->GetChild(1)).y, height);
    EXPECT_EQ(SpriteOf(envelope)->height(), 2 * height);
}

TEST_F(Examples, OnlyASuccessfulDownloadIsShown) {
    const TemporaryFolder folder;
    const std::string file = folder / "download.png";
    const Array<uint8_t> png = New<Texture2D>(24, 12)->EncodeToPNG();
    std::ofstream(file, std::ios::binary).write(reinterpret_cast<const char*>(png.data()), png.Count());
    const Ref<UITexture> good = AddWidget<UITexture>(), bad = AddWidget<UITexture>();
    bad->gameObject()->AddComponent<DownloadTexture>()->url = "file://" + file + ".missing";
    good->gameObject()->AddComponent<DownloadTexture>()->url = "file://" + file;
    for (int frame = 0; frame < 5000 && !good->mainTexture(); ++frame) RunFrames();
    RunFrames(10);
    EXPECT_EQ(good->localSize(), Vector2(24, 12));
    EXPECT_FALSE(bad->mainTexture());
}

TEST_F(Examples, LagPositionSpinAndLookAtTargetMoveTheirObjects) {
    const Ref<GameObject> leader = New<GameObject>("Leader");
    const Ref<LagPosition> follower = Add<LagPosition>({}, leader);
    const Ref<LagPosition> badge = Add<LagPosition>({30, 20}); // in the UI, whose units are small
    const Ref<Spin> spin = Add<Spin>();
    const Ref<LookAtTarget> watcher = Add<LookAtTarget>();
    watcher->target = leader->transform();
    const Ref<SpinWithMouse> turned = AddControl<SpinWithMouse>({0, 100});
    turned->target = AddObject()->transform();
    RunFrames();
    leader->transform()->SetPosition({10, 0, 0});
    RunFrames();
    EXPECT_NEAR(follower->transform()->position().x, 2, 1e-3);
    follower->OnRepositionEnd();
    EXPECT_NEAR(follower->transform()->position().x, 10, 1e-3);
    RunFrames(48);
    EXPECT_LT(Vector3::Distance(PlaceOf(badge), {30, 20, 0}), 0.01f);
    EXPECT_NEAR(spin->transform()->eulerAngles().y, 36, 0.1);
    EXPECT_NEAR(watcher->transform()->forward().x, 1, 1e-3);
    Swipe({20, 100}, {-20, 100});
    EXPECT_NEAR(turned->target->eulerAngles().y, 20, 0.1);
}

TEST_F(Examples, WindowsAndPansRotateInTheRightDirection) {
    const Ref<WindowAutoYaw> yawed = Add<WindowAutoYaw>({120, 0});
    const Ref<WindowDragTilt> tilted = Add<WindowDragTilt>();
    const Ref<PanWithMouse> panned = Add<PanWithMouse>();
    panned->range = 0;
    const Ref<LagRotation> trailing = Add<LagRotation>({}, panned->gameObject());
    Tap({100, 0});
    tilted->transform()->SetLocalPosition({-160, 0, 0}); // one world unit
    RunFrames();
    EXPECT_NEAR(yawed->transform()->eulerAngles().y, 10, 0.01);
    EXPECT_NEAR(tilted->transform()->eulerAngles().z, 20, 0.1);
    EXPECT_LT(trailing->transform()->eulerAngles().y, panned->transform()->eulerAngles().y - 0.1);
    RunSeconds(2);
    EXPECT_NEAR(trailing->transform()->eulerAngles().y, 5, 0.1);
}

TEST_F(Examples, ClicksOpenALinkAndLoadALevel) {
    const Ref<GameObject> label = AddLabel("go [url=https://localhost/tides]here[/url] now")->gameObject();
    BrixTools::AddWidgetCollider(label);
    label->AddComponent<OpenURLOnClick>();
    AddControl<LoadLevelOnClick>({0, 100})->levelName = "Empty";
    RunFrames(2);
    Tap({-50, 0});
    Tap({0, 0});
    EXPECT_THAT(GetMachine().openedURLs, ElementsAre("https://localhost/tides"));
    Tap({0, 100});
    RunFrames(2);
    EXPECT_EQ(Application::loadedLevelName(), "Empty");
}
