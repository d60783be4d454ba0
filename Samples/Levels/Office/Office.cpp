/*
 * Builds an office over the harbour scene on three canvases: a notice board standing in the world,
 * a logbook drawn through the camera, and a desk laid flat over the screen. Stored calls join
 * them: the desk's controls set the name and cargo in the Logbook script, the desk's button and
 * the board's bell both log an arrival, and the tide slider fills the board's dial. MakeOffice
 * therefore builds the board and the logbook before the desk, which refers to both.
 */
#include "Samples/Levels/Office/Office.h"
#include "Packer/StoredCalls.h"
#include "Samples/Levels/Harbour/Harbour.h"
#include "Samples/Levels/Harbour/Palette.h"
#include "Samples/Levels/Office/Stationery.h"
#include "Samples/Scripts/Office/Instruments.h"
#include "Samples/Workshop/Props.h"
#include "ScriptApi/UI/Controls/ToggleGroup.h"
#include "ScriptApi/UI/Effects/Outline.h"
#include "ScriptApi/UI/Layout/CanvasScaler.h"
#include "ScriptApi/UI/Layout/GridLayoutGroup.h"

// Each entry is also the name of a sprite, and its index is the number given to ChooseCargo, so
// AddLogbook and AddCargoChoice must go through the array in the same order.
static constexpr const char* kCargoes[] = {"Herring", "Apples", "Cheese", "Bread", "Lemons", "Wine"};
static constexpr float kMargin = 18, kCardWidth = 280, kTide = 0.7f;

/// Scaled so that the two cards fit side by side on a wide screen, and one above the other on a tall one.
static Ref<RectTransform> PlaceScreen(const Ref<Transform>& scene, const char* name, RenderMode mode,
                                      const StoredFields& fields = {}) {
    const Ref<RectTransform> screen = PlaceCanvas(scene, name, mode, fields);
    const auto scaler = AddScript<CanvasScaler>(screen);
    scaler->SetUiScaleMode(CanvasScaler::ScaleMode::ScaleWithScreenSize);
    scaler->SetReferenceResolution({730, 730});
    // At 0.5 the scale is the geometric mean of the two ratios. A window of 1920 by 1080 gives
    // about 1.97, so the canvas measures about 973 by 547, and turned upright 547 by 973. Side by
    // side the cards need 280 + 250 + 3 * 18 = 584.
    scaler->SetMatchWidthOrHeight(0.5f);
    return screen;
}

static Ref<Text> AddHeading(Stationery& stationery, const Ref<Transform>& to, const char* text) {
    const Ref<Text> heading = stationery.AddText(to, text, 24);
    heading->SetFontStyle(FontStyle::Bold);
    AddScript<Shadow>(to)->SetEffectColor(Stationery::kGold);
    return heading;
}

// ---- in the world

namespace {
// The parts of the board that are wired up later, once the logbook and the desk exist.
struct NoticeBoard {
    Ref<Transform> place;
    Ref<Image> dial;
    Ref<Button> bell;
};
} // namespace

static NoticeBoard AddNoticeBoard(Stationery& stationery, const Ref<Transform>& scene, const Ref<Camera>& camera) {
    constexpr float kMetresPerUnit = 0.02f;
    NoticeBoard board;
    board.place = Place(scene, "Notice board", {-1.5f, 0, -15});
    board.place->SetEulerAngles({0, -22, 0});
    const Ref<Material> timber = MakePaint(Palette::kTar);
    for (float x : {-1, 1}) PlaceCylinder(board.place, "Post", {x, 1.5f, 0.15f}, 0.1f, 4, timber);

    const auto face = PlaceCanvas(board.place, "Face", RenderMode::WorldSpace, {{"m_Camera", camera}});
    face->SetSizeDelta({150, 150});
    face->SetAnchoredPosition({0, 2.4f});
    // 150 units become 3 metres, so the face spans 0.9 to 3.9 around its middle at 2.4.
    face->SetLocalScale(Vector3::one() * kMetresPerUnit);
    // Text on a world canvas is rasterised at this many pixels per unit, whatever the screen's
    // size; 2 makes it sharper than 1.
    AddScript<CanvasScaler>(face)->SetDynamicPixelsPerUnit(2);
    stationery.AddImage(face, "Card", Stationery::kInk);

    const auto well = PlaceRect(face, "Dial", RectPlace::Pinned({0.5f, 1}, {0, -12}, {84, 84}));
    stationery.AddImage(well, "Disc", Palette::kSlate);
    board.dial = stationery.AddImage(PlaceRect(well, "Water", RectPlace::Inset()), "Disc", Palette::kTeal);
    board.dial->SetType(Image::Type::Filled);
    board.dial->SetFillOrigin(int(Image::Origin360::Top));
    board.dial->SetFillAmount(kTide);
    const auto caption = PlaceRect(well, "Caption", RectPlace::Inset());
    stationery.AddText(caption, "<b>Tide</b>", 22, Stationery::kPaper, TextAnchor::MiddleCenter);
    // The outline keeps the word legible over both colours as the fill moves behind it.
    AddScript<Outline>(caption)->SetEffectColor(Stationery::kInk);

    board.bell =
        stationery.AddButton(PlaceRect(face, "Bell", RectPlace::Pinned({0.5f, 0}, {0, 10}, {126, 36})), "Ahoy!");
    return board;
}

// ---- in front of the camera

static Ref<GameObject> MakeBlankEntry(Stationery& stationery) {
    const Ref<RectTransform> row = MakeRectPrefab("Entry");
    SetRowHeight(row, 44);
    stationery.AddImage(row, "Plate", Stationery::kPaper);
    stationery.AddImage(PlaceRect(row, "Cargo", RectPlace::Pinned({0, 0.5f}, {8, 0}, {32, 32})), kCargoes[0]);
    stationery.AddText(PlaceRect(row, "Boat", RectPlace::Inset(50, 0, 0, 0)), "");
    return row->gameObject();
}

static Ref<Logbook> AddLogbook(Stationery& stationery, const Ref<Transform>& scene, const Ref<Camera>& camera) {
    const auto screen = PlaceScreen(scene, "Logbook", RenderMode::ScreenSpaceCamera,
                                    {{"m_Camera", camera}, {"m_PlaneDistance", 4}, {"m_SortingOrder", 1}});
    const auto card = PlaceRect(screen, "Card", RectPlace::Pinned({1, 0}, {-kMargin, kMargin}, {kCardWidth - 30, 280}));
    card->SetLocalRotation(Quaternion::Euler(0, 14, 0)); // only a camera shows that in perspective
    stationery.AddImage(card, "Card", Stationery::kPaper);
    AddHeading(stationery, PlaceRect(card, "Heading", RectPlace::Pinned({0, 1}, {16, -10}, {200, 34})), "Logbook");

    const auto logbook = AddScript<Logbook>(card);
    // The 48 at the top clears the heading, which ends at 10 + 34 = 44.
    logbook->list = stationery.AddList(PlaceRect(card, "List", RectPlace::Inset(14, 14, 12, 48)));
    logbook->blankEntry = MakeBlankEntry(stationery);
    for (const char* cargo : kCargoes) logbook->cargoes.Add(stationery.GetSprite(cargo));
    return logbook;
}

// ---- over the screen

static void AddCargoChoice(Stationery& stationery, const Ref<Transform>& desk, const Ref<Logbook>& logbook) {
    const auto shelf = PlaceRect(desk, "Cargoes");
    const auto grid = AddScript<GridLayoutGroup>(shelf);
    // Six cells and five gaps take 6 * 38 + 5 * 4 = 248, just the card's 280 less 16 on each side.
    // Another cargo would start a second row.
    grid->SetCellSize({38, 38});
    grid->SetSpacing({4, 4});
    const auto group = AddScript<ToggleGroup>(shelf);
    for (int32_t i = 0; i < std::ssize(kCargoes); ++i) {
        const Ref<Toggle> toggle = stationery.AddPictureToggle(PlaceRect(shelf, kCargoes[i]), kCargoes[i]);
        // The logbook's own starting cargo decides which toggle is on, so the two agree from the
        // beginning.
        SetFields(toggle, {{"m_Group", group}, {"m_IsOn", i == logbook->cargo}});
        AddStoredCall(toggle->onValueChanged, logbook, "ChooseCargo", i); // the toggle that turns on calls last
    }
}

static void AddDesk(Stationery& stationery, const Ref<Transform>& scene, const Ref<Logbook>& logbook,
                    const NoticeBoard& board) {
    const auto screen = PlaceScreen(scene, "Office", RenderMode::ScreenSpaceOverlay, {{"m_PixelPerfect", true}});
    const auto desk = PlaceRect(screen, "Desk", RectPlace::Pinned({0, 1}, {kMargin, -kMargin}, {kCardWidth, 0}));
    stationery.AddImage(desk, "Card", Stationery::kPaper);
    MakeColumn(desk, 16, 9);

    AddHeading(stationery, PlaceRect(desk, "Heading"), "Harbour office");
    stationery.AddText(PlaceRect(desk, "Notice"),
                       "<b>Every boat</b> that comes in goes into the logbook, with its <i>cargo</i> and "
                       "<color=#D8483A>without delay</color>.",
                       14);
    const Ref<InputField> name = stationery.AddInputField(PlaceRow(desk, "Name", 34), "The boat's name");
    // The name is passed on at each change, so the button below can log an arrival without handing
    // it over.
    AddStoredCall(name->onValueChange(), logbook, "ChooseName");
    AddCargoChoice(stationery, desk, logbook);
    AddStoredCall(stationery.AddButton(PlaceRow(desk, "Log", 38), "Log an arrival")->onClick(), logbook, "LogArrival");

    const auto tideRow = PlaceRow(desk, "Tide", 26);
    stationery.AddText(PlaceRect(tideRow, "Caption", RectPlace::Inset()), "Tide");
    const Ref<Slider> tide = stationery.AddSlider(PlaceRect(tideRow, "Slider", RectPlace::Inset(36, 0, 0, 0)));
    // Slider and dial both start from kTide. After that, each change of the slider calls the
    // dial's setter with the new value.
    tide->SetValue(kTide);
    AddStoredCall(tide->onValueChanged(), board.dial, "set_fillAmount");

    const Ref<Toggle> showsBoard = stationery.AddCheckBox(PlaceRow(desk, "Board", 24), "Put the notice board out");
    // The whole board is switched, so the bell goes with it; the desk's button still logs
    // arrivals.
    AddStoredCall(showsBoard->onValueChanged, board.place->gameObject(), "SetActive");
}

void MakeOffice(const Ref<Transform>& scene) {
    const auto camera = MakeHarbour(scene, kAfternoon).camera->GetComponent<Camera>();
    PlaceEventSystem(scene);

    Stationery stationery;
    const NoticeBoard board = AddNoticeBoard(stationery, scene, camera);
    const Ref<Logbook> logbook = AddLogbook(stationery, scene, camera);
    // The board is made before the logbook, so its bell is connected here and not in
    // AddNoticeBoard.
    AddStoredCall(board.bell->onClick(), logbook, "LogArrival");
    AddDesk(stationery, scene, logbook, board);

    const auto instruments = AddScript<Instruments>(Place(scene, "Instruments"));
    instruments->eye = camera;
    instruments->logbook = logbook;
}
