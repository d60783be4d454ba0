/*
 * Checks how image widgets turn into quads, how atlases look up, replace, convert and pack their
 * sprites, and how flip books step through their frames. A test sets up a world, adds a widget and
 * then looks either at the vertices it fills or at pixels of the screen. Vertices can be read at
 * once, but colours, fixed aspects and a changed atlas need RunFrames in between. Vertices come in
 * fours, and many checks rely on the order in which the quads are filled.
 */
#include "Packer/Toolkit/AtlasBuilder.h"
#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/Services/Time.h"
#include "ScriptCore/File.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/ToolkitCore/ToolkitTesting.h"
#include "Toolkit/Images/UI2DSprite.h"
#include "Toolkit/Images/UI2DSpriteAnimation.h"
#include "Toolkit/Images/UISpriteAnimation.h"
#include "Toolkit/Images/UITexture.h"
#include "Toolkit/Text/UIFont.h"
#include "Toolkit/Text/UILabel.h"

using SpriteType = UIBasicSprite::Type;
using Direction = UIBasicSprite::FillDirection;
using Part = UIBasicSprite::AdvancedType;
using Flip = UIBasicSprite::Flip;

// Calls the widget's own fill without a frame or a draw call, so a test can change a setting and
// count vertices in the next line. The lists start empty each time, so nothing is left from an
// earlier fill.
static UIGeometry Fill(const Ref<UIWidget>& w) {
    UIGeometry filled;
    w->OnFill(filled.verts, filled.uvs, filled.cols);
    return filled;
}

/// A quad's left, bottom, right and top.
template <class T> static Vector4 QuadOf(const BetterList<T>& points, int quad) {
    // Vertices 0 and 2 of a quad are opposite corners, which is enough for an upright rectangle.
    // Nothing is sorted: where a texture is mirrored, the left value is greater than the right,
    // and this is how the tests see a flip.
    return {points[quad * 4].x, points[quad * 4].y, points[quad * 4 + 2].x, points[quad * 4 + 2].y};
}

/// Adds a texture whose lower left corner is at (0, 0).
static Ref<UITexture> AddTexture(ToolkitWorld& world, int width, int height, const Vector2& size) {
    // Changing only the raw pivot leaves the object at the origin and moves the rectangle instead,
    // here up and to the right.
    const Ref<UITexture> added = world.AddWidget<UITexture>({}, size);
    added->SetRawPivot(UIWidget::Pivot::BottomLeft);
    added->SetMainTexture(MakeTexture(width, height));
    return added;
}

// Builds an atlas in one plain colour, so that a pixel tells which atlas was used, while the width
// of a sprite tells which entry was found. One name may be given twice.
static Ref<UIAtlas> MakeAtlas(std::initializer_list<const char*> names, const Color& color = Color::white()) {
    const Ref<UIAtlas> atlas = New<GameObject>("Atlas")->AddComponent<UIAtlas>();
    atlas->SetSpriteMaterial(New<Material>(Shader::Find(FixedTexts::kDefaultShader)));
    atlas->spriteMaterial()->SetMainTexture(MakeTexture(8, 8, color));
    for (const char* name : names) {
        const Ref<UISpriteData> sprite = New<UISpriteData>();
        sprite->name = name;
        // The count is read before the sprite is added, so the widths are 3, 4, 5 and so on; the
        // fourth sprite is 6 wide.
        sprite->SetRect(0, 0, 3 + atlas->spriteList().Count(), 4);
        atlas->spriteList().Add(sprite);
    }
    return atlas;
}

// Writes a field by its name, past the setter and whatever that would check or trigger. The type
// must have a field of that name.
template <class T> static void SetField(const Ref<T>& object, const char* name, const Value& value) {
    object->GetType().FindField(name)->Set(&*object, value);
}

TEST(SpriteGeometry, SlicesTilesAndFlips) {
    ToolkitWorld world;
    const Ref<UITexture> w = AddTexture(world, 40, 20, {100, 50});
    w->SetType(SpriteType::Sliced);
    EXPECT_EQ(Fill(w).verts.size, 4);
    // The border is given as left, bottom, right and top. Left and right make 11, which the
    // smallest width rounds up to an even 12; bottom and top make 8.
    w->SetBorder({4, 2, 7, 6});
    EXPECT_EQ(std::pair(w->minWidth(), w->minHeight()), std::pair(12, 8));
    // Quad 4 is the middle of the nine. It ends at 100 - 7 = 93 and 50 - 6 = 44, as borders keep
    // their size while the middle stretches. In the texture the same borders lie at 4 / 40, 2 /
    // 20, 33 / 40 and 14 / 20.
    EXPECT_TRUE(Near(QuadOf(Fill(w).verts, 4), {4, 2, 93, 44}));
    EXPECT_TRUE(Near(QuadOf(Fill(w).uvs, 4), {0.1f, 0.1f, 0.825f, 0.7f}));
    w->SetFlip(Flip::Both);
    w->centerType = Part::Invisible;
    // Eight quads are left without the middle. The flip swaps the borders too, so the lower left
    // corner is now 7 by 6 and shows the upper right corner of the texture, read backwards from
    // (1, 1).
    EXPECT_EQ(Fill(w).verts.size, 32);
    EXPECT_TRUE(Near(QuadOf(Fill(w).verts, 0), {0, 0, 7, 6}));
    EXPECT_TRUE(Near(QuadOf(Fill(w).uvs, 0), {1, 1, 0.825f, 0.7f}));

    w->SetFlip(Flip::Nothing);
    w->SetBorder({5, 0, 5, 0});
    w->SetType(SpriteType::Tiled); // with tiles of 30 by 20
    // The tile is the texture within its borders, and the borders themselves are not drawn. 100 /
    // 30 takes four columns and 50 / 20 three rows. The last tile begins at (90, 40) and is cut to
    // 10 by 10, so its coordinates run from 5 / 40 to 15 / 40 and from 0 to 10 / 20.
    EXPECT_EQ(Fill(w).verts.size, 4 * 12);
    EXPECT_TRUE(Near(QuadOf(Fill(w).verts, 11), {90, 40, 100, 50}));
    EXPECT_TRUE(Near(QuadOf(Fill(w).uvs, 11), {0.125f, 0, 0.375f, 0.5f}));
    // Such a size asks for far more tiles than one draw call can hold, so filling has to stop at
    // the limit.
    w->SetDimensions(1 << 30, 1 << 30);
    EXPECT_EQ(Fill(w).verts.size, UIDrawCall::kVertexLimit);
    // These borders leave a tile one pixel wide, for which nothing is filled.
    w->SetBorder({20, 0, 19, 0});
    EXPECT_EQ(Fill(w).verts.size, 0);
}

TEST(SpriteGeometry, AdvancedSpritesChooseForEachPart) {
    ToolkitWorld world;
    const Ref<UITexture> w = AddTexture(world, 40, 40, {70, 50});
    w->SetType(SpriteType::Advanced);
    w->SetBorder({10, 10, 10, 10});
    w->centerType = w->leftType = w->rightType = w->topType = w->bottomType = Part::Invisible;
    // A corner is not drawn when neither of the sides that meet in it is. One visible side brings
    // both of its corners with it, hence the three quads of the next step.
    EXPECT_EQ(Fill(w).verts.size, 0);
    w->bottomType = Part::Sliced;
    EXPECT_EQ(Fill(w).verts.size, 12);
    w->bottomType = Part::Tiled;
    // Two corners and three tiles: the bottom is 70 - 20 = 50 wide and a tile 20, so the third is
    // cut to 10 units and its coordinates end half way through the tile, at 20 / 40.
    EXPECT_EQ(Fill(w).verts.size, 4 * (2 + 3));
    EXPECT_TRUE(Near(QuadOf(Fill(w).verts, 3), {50, 0, 60, 10}));
    EXPECT_TRUE(Near(QuadOf(Fill(w).uvs, 3), {0.25f, 0, 0.5f, 0.25f}));
    w->centerType = w->leftType = Part::Tiled;
    // Three corners, three tiles below, two on the left and three by two in the middle. Quads run
    // column by column from the bottom, so quad 2 is the upper tile on the left, cut to 10 units
    // as that side is 30 high.
    EXPECT_EQ(Fill(w).verts.size, 4 * (3 + 3 + 2 + 6));
    EXPECT_TRUE(Near(QuadOf(Fill(w).verts, 2), {0, 30, 10, 40}));
}

TEST(SpriteGeometry, FillsGiveTheirVertices) {
    ToolkitWorld world;
    const Ref<UITexture> w = AddTexture(world, 4, 4, {100, 100});
    w->SetType(SpriteType::Filled);
    w->SetFillDirection(Direction::Radial90);
    w->SetFillAmount(0.25f);
    // A quarter of 90 degrees is 22.5, whose tangent is 0.414, so the edge of the fill meets the
    // right side at 41.4. Vertices 1 and 2 fall together there and make the quad a triangle.
    EXPECT_TRUE(Near(Fill(w).verts[1], {100, 41.421f}));
    EXPECT_TRUE(Near(Fill(w).verts[2], {100, 41.421f}));
    EXPECT_TRUE(Near(Fill(w).uvs[2], {1, 0.414f}));
    w->SetFillAmount(0.75f);
    // At 67.5 degrees the edge meets the top instead, 100 / tan 67.5 = 41.4 from the left.
    EXPECT_TRUE(Near(Fill(w).verts[1], {41.421f, 100}));
    w->SetFillDirection(Direction::Vertical);
    w->SetInvert(true);
    // Inverted, the three quarters hang from the top. The texture is cut by the same share, not
    // squeezed.
    EXPECT_TRUE(Near(QuadOf(Fill(w).verts, 0), {0, 25, 100, 100}));
    EXPECT_TRUE(Near(QuadOf(Fill(w).uvs, 0), {0, 0.25f, 1, 1}));
    w->SetFillAmount(0.0005f);
    EXPECT_EQ(Fill(w).verts.size, 0);
}

TEST(SpriteGeometry, RadialFillsSweepAboutTheirPivots) {
    struct Sweep {
        Direction direction;
        Vector2 pivot;
        // Where the fill starts and ends, counted anticlockwise from the right; an end below the
        // start makes a clockwise sweep.
        float from, to; // in degrees
    };
    ToolkitWorld world;
    const Ref<UITexture> w = AddTexture(world, 4, 4, {100, 100});
    w->SetType(SpriteType::Filled);
    for (const Sweep& sweep : {Sweep{Direction::Radial90, {0, 0}, 0, 90},
                               {Direction::Radial180, {50, 0}, 180, 0},
                               {Direction::Radial360, {50, 50}, 90, 450}}) {
        w->SetFillDirection(sweep.direction);
        // At half the height each quarter beside (50, 0) is a square of 50, into which the circle
        // of 45 just fits.
        w->SetHeight(sweep.direction == Direction::Radial180 ? 50 : 100);
        for (int step = 0; step < 16; ++step) {
            // Every other step is inverted, and the amounts run from 0.03 to 0.9675, so no fill is
            // quite empty or full.
            w->SetInvert(step % 2);
            w->SetFillAmount(float(step) / 16 + 0.03f);
            world.RunFrames();
            for (float share = 0.1f; share < 0.95f; share += 0.1f) {
                // Points close to the edge of the fill are left out, since rounding may decide
                // their colour.
                if (std::abs(share - w->fillAmount()) < 0.04f) continue;
                // An inverted fill starts from the other end, so the share is counted back from
                // there. For Radial180 a share of 0.1 then lies at 18 degrees instead of 162.
                const float angle = Mathf::Lerp(sweep.from, sweep.to, w->invert() ? 1 - share : share) * 0.01745329f;
                ASSERT_EQ(world.GetColorAt(sweep.pivot + Vector2{std::cos(angle), std::sin(angle)} * 45),
                          share < w->fillAmount() ? kWhite : kBlack)
                    << int(sweep.direction) << ", step " << step << ", at " << share;
            }
        }
    }
}

TEST(Sprite, PutsItsPaddingBack) {
    ToolkitWorld world;
    const Ref<UISprite> sprite = world.AddSprite("Padded", {}, {66, 40});
    // A simple sprite stretches its empty margin along with the picture, here to 4 units at each
    // side. The sliced one below keeps the margin in pixels, 1 on the left and 2 on the right once
    // it is flipped.
    EXPECT_TRUE(Near(sprite->drawingDimensions(), {-29, -20, 29, 20}));
    sprite->SetType(SpriteType::Sliced);
    sprite->SetFlip(Flip::Horizontally);
    EXPECT_TRUE(Near(sprite->drawingDimensions(), {-32, -20, 31, 20}));
    sprite->MakePixelPerfect();
    EXPECT_TRUE(Near(sprite->localSize(), {34, 40}));

    const Ref<UISprite> frame = world.AddSprite("Frame");
    frame->MakePixelPerfect();
    // A region without width would leave nothing to draw; the sprite is held at 8 units instead.
    frame->SetDrawRegion({0, 0, 0, 1});
    EXPECT_TRUE(Near(frame->drawingDimensions(), {-50, -50, -42, 50})); // the borders stay

    // A name that the atlas lacks must leave an empty sprite, not the picture of the old name.
    frame->SetSpriteName("Missing");
    EXPECT_FALSE(frame->isValid());
    EXPECT_EQ(Fill(frame).verts.size, 0);
    EXPECT_THROW(frame->SetMainTexture(nullptr), NotImplementedException);

    const Ref<UISprite> unnamed = world.AddWidget<UISprite>();
    unnamed->SetAtlas(world.atlas);
    EXPECT_EQ(unnamed->spriteName(), "White");
}

TEST(Atlas, FindsSpritesAfterTheListHasChanged) {
    ToolkitWorld world;
    const Ref<UIAtlas> atlas = MakeAtlas({"Red Button", "blue btn", "button red", "blue btn"});
    EXPECT_EQ(atlas->GetSprite("blue btn")->width, 6); // the later of two with one name
    // Sorting and renaming shift what a name stands for, so a lookup may not trust a position it
    // has remembered without comparing the name there.
    atlas->SortAlphabetically();
    EXPECT_EQ(atlas->GetSprite("Red Button")->name, "Red Button");
    atlas->spriteList()[0]->name = "Renamed";
    EXPECT_EQ(atlas->GetSprite("Renamed"), atlas->spriteList()[0]);
    // An emptied slot stays in the list, and searches have to step over it. This is why the blank
    // search below finds three sprites and not four.
    atlas->spriteList()[0] = nullptr;
    EXPECT_FALSE(atlas->GetSprite("") || atlas->GetSprite("Other"));

    // Each word of the search must occur in the name, in whatever order and case. A name that
    // matches as a whole, case aside, is returned alone, though "Red Button" has both words too.
    EXPECT_THAT(atlas->GetListOfSprites("red  but").ToArray(), ElementsAre("button red", "Red Button"));
    EXPECT_THAT(atlas->GetListOfSprites("BUTTON RED").ToArray(), ElementsAre("button red"));
    EXPECT_EQ(atlas->GetListOfSprites(" ").size, 3);
    // Here the text is a prefix and case counts, which leaves one candidate and so a result that
    // can be predicted.
    EXPECT_EQ(atlas->GetRandomSprite("Red"), "Red Button");
    EXPECT_EQ(atlas->GetRandomSprite("x"), nullptr);
}

TEST(Atlas, AReplacementReachesEverySpriteAndLoopsEnd) {
    ToolkitWorld world;
    const Ref<UISprite> sprite = world.AddSprite("White");
    const Ref<UIAtlas> a = world.atlas, b = MakeAtlas({"White"}, Color::green()),
                       c = MakeAtlas({"White"}, Color::red());
    world.RunFrames();
    a->SetReplacement(b);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({0, 0}), kGreen);
    // Now a leads to b and b to c. The size that is set on a must be handed to the end of the
    // chain, where 10 is cut to 4.
    b->SetReplacement(c);
    a->SetPixelSize(10);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({0, 0}), kRed);
    EXPECT_EQ(c->pixelSize(), 4);

    // This would close a ring, so it is refused with a report and c stays without a replacement.
    c->SetReplacement(a);
    EXPECT_FALSE(c->replacement());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("lead back")));
    // Past the setter, b and c now point at each other. Whatever follows the chain from a must
    // still come to an end.
    SetField(c, "mReplacement", b); // a file may contain this loop
    a->MarkAsChanged();
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({0, 0}), kRed);
    // As a leads to b already, its own link is cleared and the new one kept.
    b->SetReplacement(a); // opens the loop of two
    EXPECT_FALSE(a->replacement());
}

TEST(Atlas, AReplacementReachesFontsAndTheirLabels) {
    ToolkitWorld world;
    const Ref<UIFont> font = New<GameObject>("Font")->AddComponent<UIFont>();
    const Ref<BMFont> glyphs = New<BMFont>();
    glyphs->SetCharSize(8);
    glyphs->SetTexWidth(3);
    glyphs->SetTexHeight(3);
    // The one glyph covers the whole 3 by 3 texture, so its middle is sure to show plain colour.
    BMGlyph* block = glyphs->GetGlyph(u'#', true);
    block->width = block->height = block->advance = 3;
    font->SetBmFont(glyphs);
    font->SetAtlas(world.atlas);
    font->SetSpriteName("White");
    const Ref<UILabel> label = world.AddWidget<UILabel>();
    label->SetBitmapFont(font);
    label->SetText("#");
    world.RunFrames();
    const Vector2 middle = (label->geometry.verts[0] + label->geometry.verts[2]) / 2;
    EXPECT_EQ(world.GetColorAt(middle), kWhite);
    // Only the atlas is told of the change; it has to reach the label through the font.
    world.atlas->SetReplacement(MakeAtlas({"White"}, Color::green()));
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt(middle), kGreen);
}

TEST(Atlas, ConvertsTheOldLayout) {
    // The pack function makes the data before the test loads it, so the conversion is tried on an
    // atlas that was stored and read.
    ToolkitWorld world({.pack = [](auto&) {
        const Ref<UIAtlas> old = MakePrefab("Old")->gameObject()->AddComponent<UIAtlas>();
        old->SetSpriteMaterial(New<Material>(Shader::Find(FixedTexts::kPremultipliedShader)));
        SetFields(old, {{"sprites", {{"Boat", Rect{10, 20, 30, 40}, Rect{15, 25, 15, 25}, false, 0.1f, 0, 0, 0}}}});
        AddResource("Old", old);
    }});
    const Ref<UIAtlas> atlas = Resources::Load<UIAtlas>("Old");
    const Ref<UISpriteData> boat = atlas->GetSprite("Boat");
    ASSERT_TRUE(boat);
    // The old padding is a share of the sprite: 0.1 of a width of 30 is 3.
    EXPECT_EQ(std::tuple(boat->x, boat->y, boat->width, boat->height, boat->paddingLeft),
              std::tuple(10, 20, 30, 40, 3));
    // Borders are the gaps between the outer and the inner rectangle: left 15 - 10, right 40 - 30,
    // top 25 - 20 and bottom 60 - 50.
    EXPECT_EQ(std::tuple(boat->borderLeft, boat->borderRight, boat->borderTop, boat->borderBottom),
              std::tuple(5, 10, 5, 10));
    EXPECT_FALSE(atlas->Upgrade());
    EXPECT_TRUE(atlas->premultipliedAlpha());
}

TEST(AtlasBuilder, TrimsWithinBordersAndRefusesMistakes) {
    ToolkitWorld world({.pack = [](auto&) {
        AtlasImage dot = PaintAtlasImage(
            "Dot", 20, 20, [](float x, float y) { return Color(1, 1, 1, x > 2 && x < 19 && y > 6 && y < 17); });
        dot.border = {5, 5, 5, 5};
        const Ref<UISpriteData> sprite = PackAtlas("Dots", {dot})->GetSprite("Dot");
        // Six rows are empty at the bottom, but trimming stops at the border of 5, of which 0 is
        // left. At the top 3 rows go and 2 of the border remain; on the left 2 columns go and 3
        // remain. The height is then 20 - 5 - 3 = 12.
        EXPECT_EQ(std::tuple(sprite->paddingLeft, sprite->paddingBottom, sprite->paddingTop), std::tuple(2, 5, 3));
        EXPECT_EQ(std::tuple(sprite->borderLeft, sprite->borderBottom, sprite->borderTop), std::tuple(3, 0, 2));
        EXPECT_EQ(std::tuple(sprite->width, sprite->height), std::tuple(17, 12));
    }});
    const AtlasImage big = PaintAtlasImage("Big", 31, 31, [](float, float) { return Color::white(); });
    EXPECT_FALSE(PackAtlas("Twice", {big, big}));
    // Some room is needed around a picture, so 31 pixels are too many for a side of 32.
    EXPECT_FALSE(PackAtlas("Full", {big}, {.maxSize = 32}));
    EXPECT_FALSE(PackAtlas("Short", {{"Short", 2, 2, {Color::white()}}}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("name of another"), HasSubstr("don't fit"), HasSubstr("pixels")));
}

TEST(AtlasBuilder, ReadsPictures) {
    ToolkitWorld world;
    const Ref<Texture2D> flag = New<Texture2D>(1, 2);
    flag->SetPixel(0, 0, Color::red());
    // Transparent black: reading must give this pixel the red of its neighbour and leave the alpha
    // at 0.
    flag->SetPixel(0, 1, Color(0, 0, 0, 0));
    const TemporaryFolder folder;
    const std::string path = folder / "Atlas flag.png";
    File::Replace(path, flag->EncodeToPNG());
    const AtlasImage image = ReadAtlasImage(path);
    EXPECT_EQ(std::tuple(image.name, image.width, image.height), std::tuple("Atlas flag", 1, 2));
    EXPECT_THAT(image.pixels, ElementsAre(Color::red(), Color(1, 0, 0, 0))); // black would show as a dark rim

    File::Replace(path, Array<uint8_t>{'R', 'I', 'F', 'F'}); // of another kind than its name says
    // The result does not matter; the call has to return and name the file in its report.
    ReadAtlasImage(path);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Atlas flag.png")));
}

TEST(AtlasBuilder, KeepsTheColoursOfPicturesThatStateTheirGamma) {
    ToolkitWorld world;
    const Ref<Texture2D> tile = New<Texture2D>(1, 1);
    tile->SetPixel(0, 0, Color(0.4f, 0.6f, 0.2f));
    Array<uint8_t> file = tile->EncodeToPNG();
    // A PNG begins with a signature of 8 bytes and a header chunk of 25: length, name, 13 bytes of
    // data and checksum. The gamma has to stand after the header and before the pixels.
    constexpr int kHeaderEnd = 33;
    const uint8_t gamma[] = {0, 0, 0, 4, 'g', 'A', 'M', 'A', 0, 0, 0xB1, 0x8F, 0x0B, 0xFC, 0x61, 0x05}; // 1 / 2.2
    file.insert(file.begin() + kHeaderEnd, std::begin(gamma), std::end(gamma));
    const TemporaryFolder folder;
    File::Replace(folder / "Tile.png", file);
    EXPECT_THAT(ReadAtlasImage(folder / "Tile.png").pixels, ElementsAre(Color(0.4f, 0.6f, 0.2f)));
}

TEST(TextureWidget, LeavesOddPixelsFreeAndKeepsItsAspect) {
    ToolkitWorld world;
    const Ref<UITexture> w = AddTexture(world, 101, 50, {202, 50});
    // The texture has an odd width and is drawn at twice its size, so a strip as wide as one pixel
    // of it, 2 units, stays free on the right. A flip moves the strip to the left.
    EXPECT_TRUE(Near(w->drawingDimensions(), {0, 0, 200, 50}));
    w->SetFlip(Flip::Horizontally);
    w->SetUvRect({0.5f, 0, 0.5f, 1});
    EXPECT_TRUE(Near(w->drawingDimensions(), {2, 0, 202, 50}));
    // The rectangle takes the right half of the texture, 0.5 to 1, and the flip reads it
    // backwards.
    EXPECT_TRUE(Near(QuadOf(Fill(w).uvs, 0), {1, 0, 0.5f, 1}));
    // One pixel is an odd width too, but here no strip may stay free.
    w->SetMainTexture(MakeTexture(1, 1)); // a plain colour
    EXPECT_TRUE(Near(w->drawingDimensions(), {0, 0, 202, 50}));

    w->SetMainTexture(MakeTexture(100, 50));
    w->SetFixedAspect(true);
    w->SetDimensions(100, 100);
    world.RunFrames();
    // Twice as wide as high, the texture needs 50 of the 100 units in height, so a quarter stays
    // free above and below. In 200 by 50 it needs 100 in width, with a quarter free at either
    // side.
    EXPECT_TRUE(Near(w->drawRegion(), {0, 0.25f, 1, 0.75f}));
    w->SetDimensions(200, 50);
    world.RunFrames();
    EXPECT_TRUE(Near(w->drawRegion(), {0.25f, 0, 0.75f, 1}));
}

TEST(TextureWidget, ChangesADrawCallOfItsOwnInPlace) {
    ToolkitWorld world;
    // Three pixels are an odd width, so the strip at the right, where (80, 10) lies, stays empty.
    // The next texture is even and covers it: the material may stay, but the vertices have to be
    // made anew.
    const Ref<UITexture> w = AddTexture(world, 3, 4, {90, 90});
    world.RunFrames();
    const Ref<Material> material = w->drawCall->dynamicMaterial();
    EXPECT_EQ(world.GetColorAt({80, 10}), kBlack);
    w->SetMainTexture(MakeTexture(4, 4, Color::red()));
    world.RunFrames();
    EXPECT_EQ(w->drawCall->dynamicMaterial(), material);
    EXPECT_EQ(world.GetColorAt({80, 10}), kRed);

    const Ref<UITexture> sharer = world.AddWidget<UITexture>({-100, 0});
    sharer->SetMainTexture(w->mainTexture());
    world.RunFrames();
    sharer->SetEnabled(false);
    world.RunFrames();
    sharer->SetEnabled(true); // joins the draw call, but is not filled yet
    // The draw call has two users now, so taking the texture from one must not change what the
    // other shows.
    w->SetMainTexture(nullptr);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({10, 10}), kBlack);
    EXPECT_EQ(world.GetColorAt({-100, 0}), kRed);
    sharer->SetMainTexture(nullptr);
    world.RunFrames();
    EXPECT_TRUE(world.panel->drawCalls.empty());
}

TEST(TextureWidget, FadesAlsoWithAPremultipliedShader) {
    ToolkitWorld world;
    const Ref<UITexture> w = AddTexture(world, 4, 4, {90, 90});
    w->SetAlpha(0.5f);
    world.RunFrames();
    const uint32_t grey = world.GetColorAt({10, 10});
    EXPECT_NE(grey, kWhite);
    // This shader expects colours that are multiplied by their alpha already, so the widget has to
    // see to that; the pixel must match the grey from before.
    w->SetShader(Shader::Find(FixedTexts::kPremultipliedShader));
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({10, 10}), grey);
}

TEST(SpriteWidget, KeepsTheAspectOfAnImageWithTransparentMargins) {
    ToolkitWorld world;
    const Ref<Texture2D> texture = MakeTexture(100, 100, {0, 0, 0, 0});
    texture->SetPixels(40, 0, 60, 100, Array<Color>(6000, Color::red()), 0);
    texture->Apply();
    const Ref<UI2DSprite> w = world.AddWidget<UI2DSprite>({}, {200, 100});
    w->SetSprite2D(Sprite::Create(texture, {0, 0, 100, 100}, {}, 1));
    SetField(w, "mFixedAspect", true);
    world.RunFrames(2);
    // The square picture covers -50 to 50, and its opaque part begins at -50 + 40 = -10. The empty
    // margin must count as part of the picture.
    for (float x : {-60, -15, 55, 90}) EXPECT_EQ(world.GetColorAt({x, 0}), kBlack) << x;
    for (float x : {-5, 45}) EXPECT_EQ(world.GetColorAt({x, 0}), kRed) << x;
}

TEST(FlipBooks, StepThroughAnAtlasInRealTime) {
    ToolkitWorld world;
    Time::SetTimeScale(0);
    const Ref<UISprite> sprite = world.AddWidget<UISprite>();
    // Sorted by name, the frames are a, b and c; "walk x" is left out since the prefix minds the
    // case.
    sprite->SetAtlas(MakeAtlas({"Walk c", "Walk a", "walk x", "Walk b"}));
    const Ref<UISpriteAnimation> animation = sprite->gameObject()->AddComponent<UISpriteAnimation>();
    animation->SetNamePrefix("Walk");
    animation->SetFramesPerSecond(10);
    animation->SetLoop(false);
    animation->ResetToBeginning();
    std::string shown;
    for (int i = 0; i < 8; ++i) {
        // A frame lasts 0.1 seconds and each step brings 0.09, so it takes two steps to move on.
        // If the rest of 0.08 were kept, c would show at the third step already.
        world.RunFrames(1, 0.09);
        shown += char(sprite->spriteName()[5]);
    }
    EXPECT_EQ(shown, "abbccccc"); // the time that is left over is dropped
    EXPECT_FALSE(animation->isPlaying());
    // The sprite takes the size of its frame: "Walk c" came first in the list and is 3 wide,
    // rounded up to 4.
    EXPECT_EQ(sprite->width(), 4);
}

TEST(FlipBooks, StepThroughTheEnginesSprites) {
    ToolkitWorld world;
    const Ref<UI2DSprite> w = world.AddWidget<UI2DSprite>();
    const Ref<UI2DSpriteAnimation> animation = w->gameObject()->AddComponent<UI2DSpriteAnimation>();
    for (const Color& color : {Color::red(), Color::green(), Color::white()})
        animation->frames.Add(Sprite::Create(MakeTexture(8, 6, color), {0, 0, 8, 6}, {}, 1));
    // A negative speed runs backwards, so red is followed by the last frame, white.
    animation->SetFramesPerSecond(-10);
    world.RunFrames(2);
    EXPECT_EQ(world.GetColorAt({0, 0}), kRed);
    world.RunFrames(7);
    EXPECT_EQ(world.GetColorAt({0, 0}), kWhite);

    // White was on show, so its position now lies past the end of the list. Played backwards
    // without a loop, the animation starts at the new last frame, green, and stops at red.
    animation->frames.pop_back();
    animation->loop = false;
    animation->Play();
    world.RunFrames(2);
    EXPECT_EQ(world.GetColorAt({0, 0}), kGreen);
    world.RunFrames(15);
    EXPECT_EQ(world.GetColorAt({0, 0}), kRed);
    EXPECT_FALSE(animation->isPlaying());
    w->MakePixelPerfect();
    EXPECT_TRUE(Near(w->localSize(), {8, 6}));
}
