/*
 * Checks how panels gather widgets into draw calls and how draw calls turn them into meshes. A
 * test usually builds a ToolkitWorld, adds widgets, lets RunFrames update and draw them, and then
 * compares pixels, render queues or counters. Changes made through setters take effect in a later
 * frame, so the expectations follow a RunFrames call. Whether a panel patched a draw call or
 * rebuilt it is read from its material, which a rebuild replaces. The draw call tests also look at
 * the static lists of UIPanel and UIDrawCall, which are shared by the panels of a world.
 */
#include "ScriptApi/Graphics/MeshFilter.h"
#include "ScriptApi/Graphics/Renderer.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/Support/BlockFont.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/ToolkitCore/ToolkitTesting.h"
#include "Toolkit/Images/UITexture.h"
#include "Toolkit/Text/UILabel.h"

namespace {
/// Runs an action in its Update, which comes after those of all widgets that were created before it.
struct Late : ScriptBehaviour {
    // Registers the class and its Update by name, so a world must be given RegisterTypes<Late>
    // before it can add one.
    static void Describe(Description<Late>& type) {
        type.Class<ScriptBehaviour>("Test.Late");
        type.Method("Update", &Late::Update);
    }
    void Update() {
        // The member is emptied before the call, so the action runs in one frame only, while the
        // temporary keeps the closure alive until it returns.
        if (action) std::exchange(action, nullptr)();
    }
    std::function<void()> action;
};
} // namespace

// Adds a 100 by 100 widget at the origin, so textures added to the same parent cover one another.
static Ref<UITexture> AddTexture(ToolkitWorld& world, const Ref<Texture>& texture, const Ref<GameObject>& parent = {}) {
    const Ref<UITexture> added = world.AddWidget<UITexture>({}, {100, 100}, parent);
    added->SetMainTexture(texture);
    return added;
}

// Replaces the widget's onPostFill handler. The counter is held by reference and must live as long
// as frames are run.
static void CountFills(const Ref<UIWidget>& w, int& fills) {
    w->onPostFill = [&fills](const Ref<UIWidget>&, int, auto&, auto&, auto&) { ++fills; };
}

/// A rebuild gives a draw call another material.
static Ref<Material> MaterialOf(const Ref<UIWidget>& w) { return w->drawCall->dynamicMaterial(); }

// Widgets are taken in depth order, and a draw call ends where the next widget needs another
// material or belongs to another panel. The plain widget between a and b draws nothing and so
// doesn't split their run.
TEST(Panel, BatchesRunsOfWidgetsAndHandsOutQueues) {
    ToolkitWorld world;
    const Ref<Texture2D> texture = MakeTexture(4, 4);
    const Ref<UISprite> a = world.AddSprite("Red");
    world.AddWidget();
    const Ref<UISprite> b = world.AddSprite("Green");
    const Ref<UITexture> between = AddTexture(world, texture);
    const Ref<UISprite> c = world.AddSprite("Blue");
    const Ref<UIPanel> second = world.Add<UIPanel>(), third = world.Add<UIPanel>();
    second->SetDepth(1);
    third->SetDepth(2);
    const Ref<UISprite> inSecond = world.AddSprite("White", {}, {10, 10}, second->gameObject());
    // Fully transparent, so it takes a queue of its own but leaves the white sprite below it
    // visible.
    const Ref<UITexture> alsoInSecond = AddTexture(world, MakeTexture(2, 2, {0, 0, 0, 0}), second->gameObject());
    const Ref<UISprite> inThird = world.AddSprite("Red", {}, {4, 4}, third->gameObject());
    const auto queues = [&] {
        world.RunFrames();
        std::vector<int> found;
        for (const Ref<UIWidget>& w : List<Ref<UIWidget>>{a, b, between, c, inSecond, alsoInSecond, inThird})
            found.push_back(w->drawCall->finalRenderQueue());
        return found;
    };
    // The run of a and b shares 3000, the texture takes 3001, and c can't join the first run
    // across it and gets 3002. The second panel goes on with 3003 and 3004, and the third with
    // 3005.
    EXPECT_THAT(queues(), ElementsAre(3000, 3000, 3001, 3002, 3003, 3004, 3005));
    // The third panel's 4 by 4 sprite reaches 2 units from the middle and the second's 10 by 10
    // sprite reaches 5, so the points 0, 3 and 9 each show a different layer.
    EXPECT_EQ(world.GetColorAt({0, 0}), kRed);
    EXPECT_EQ(world.GetColorAt({3, 0}), kWhite);
    EXPECT_EQ(world.GetColorAt({9, 0}), kBlue);
    EXPECT_EQ(UIPanel::nextUnusedDepth(), 3);
    // The panel's depth weighs 1000 for each step, so its depth of 2 adds 2000 to the widget's
    // own.
    EXPECT_EQ(inThird->raycastDepth(), 2000 + inThird->depth());

    second->renderQueue = UIPanel::RenderQueue::StartAt;
    second->startingRenderQueue = 4000;
    // With the texture below the sprites nothing separates a, b and c any more, and they merge
    // into queue 3001. The third panel carries on after the second's own start: 4000, 4001, then
    // 4002.
    between->SetDepth(-1);
    EXPECT_THAT(queues(), ElementsAre(3001, 3001, 3000, 3001, 4000, 4001, 4002));
    second->renderQueue = UIPanel::RenderQueue::Explicit;
    second->startingRenderQueue = 2000;
    third->SetDepth(-1);
    // Explicit gives both draw calls of the second panel the same queue, 2000. The third panel now
    // comes first with 3000, which moves the texture to 3001 and the sprites to 3002.
    EXPECT_THAT(queues(), ElementsAre(3002, 3002, 3001, 3002, 2000, 2000, 3000));
    second->SetSortingOrder(5);
    EXPECT_EQ(inSecond->drawCall->renderer()->sortingOrder(), 5);
}

// The counters tell apart three costs: filling a widget's vertices, moving it and updating the
// mesh. Both widgets count into the same fills, so a needless refill of the texture would show as
// well.
TEST(Panel, DoesOnlyWhatAChangeNeeds) {
    ToolkitWorld world;
    const Ref<UITexture> other = AddTexture(world, MakeTexture(4, 4));
    world.AddSprite("White", {-200, 0});
    const Ref<UISprite> sprite = world.AddSprite("Red");
    // Sprites before and after the red one put its vertices in the middle of the shared mesh.
    world.AddSprite("White", {-200, 0});
    world.RunFrames(2);
    int fills = 0, moves = 0, updates = 0;
    CountFills(sprite, fills);
    CountFills(other, fills);
    sprite->onChange = [&] { ++moves; };
    world.panel->onGeometryUpdated = [&] { ++updates; };
    // Kept for a later comparison: if the sprites' draw call were rebuilt, it would have another
    // material.
    const Ref<Material> material = MaterialOf(sprite);

    sprite->transform()->SetLocalPosition({150, 0, 0});
    world.RunFrames(2);
    // Moving reuses the filled vertices, so there is one move and one mesh update but no fill. The
    // second of the two frames must add nothing.
    EXPECT_EQ(std::tuple(fills, moves, updates), std::tuple(0, 1, 1));
    EXPECT_EQ(world.GetColorAt({150, 0}), kRed);

    sprite->SetSpriteName("Green");
    world.RunFrames(2);
    // Another sprite name needs one fill and one more mesh update, but it is no move, so that
    // count stays at 1.
    EXPECT_EQ(std::tuple(fills, moves, updates), std::tuple(1, 1, 2));

    const Ref<UISprite> newcomer = world.AddSprite("Blue", {0, 120});
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({0, 120}), kBlue);
    sprite->SetEnabled(false); // in the middle of the draw call's mesh
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({150, 0}), kBlack);
    // Adding the newcomer and taking out a sprite both went into the existing draw call.
    EXPECT_EQ(MaterialOf(newcomer), material);

    other->SetAlpha(0);
    world.RunFrames();
    // The invisible texture gives up its draw call, and the sprites' one remains.
    EXPECT_EQ(world.panel->drawCalls.Count(), 1);
    other->SetAlpha(1);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({0, 0}), kWhite);
}

TEST(Panel, ASteadyFrameOfAThousandWidgetsIsOneDrawCallAndNoWork) {
    ToolkitWorld world;
    const Ref<UIPanel> panel = world.AddClipPanel({}, {400, 300});
    const Ref<UIWidget> target = world.AddWidget();
    int fills = 0;
    for (int i = 0; i < 1000; ++i) {
        const Ref<UISprite> sprite = world.AddSprite("Frame", {}, {10, 10}, panel->gameObject());
        // Half of the sprites are anchored, so the steady frame includes anchors that have nothing
        // to change.
        if (i % 2) sprite->SetAnchor(target->gameObject(), 45, 45, -45, -45);
        CountFills(sprite, fills);
    }
    world.RunFrames(4);
    fills = 0;
    GLCallCounter calls;
    world.RunFrames();
    // The GL calls and allocations are counted for the single frame that follows, while fills also
    // covers the frame before it.
    calls.Reset();
    const long allocations = CountAllocations();
    world.RunFrames();
    // The count is cumulative, so equal values mean that the frame allocated nothing. It is read
    // before the other expectations, which might allocate themselves.
    EXPECT_EQ(CountAllocations(), allocations);
    EXPECT_EQ(fills, 0);
    EXPECT_EQ(calls.Count("DrawElements"), 1);
    // No kind of buffer upload may happen, since an unchanged mesh is drawn from what is already
    // in its buffers.
    EXPECT_EQ(calls.Count("BufferData") + calls.Count("BufferSubData") + calls.Count("MapBufferRange"), 0);
}

// Texture and shader together decide whether widgets can share a draw call.
TEST(Panel, AWidgetWithAnotherShaderGetsItsOwnDrawCall) {
    ToolkitWorld world;
    const Ref<UIPanel> panel = world.AddClipPanel({}, {300, 300});
    const Ref<Texture2D> texture = MakeTexture(4, 4, Color::red());
    const Ref<UITexture> first = AddTexture(world, texture, panel->gameObject());
    world.RunFrames();
    const Ref<Material> material = MaterialOf(first);
    const Ref<UITexture> same = AddTexture(world, texture, panel->gameObject());
    world.RunFrames();
    EXPECT_EQ(MaterialOf(same), material); // joined, although the draw call uses the clipped variant of the shader

    const Ref<UITexture> text = AddTexture(world, texture, panel->gameObject());
    text->SetShader(Shader::Find(FixedTexts::kTextShader));
    world.RunFrames();
    EXPECT_EQ(panel->drawCalls.Count(), 2);
    // The texture is red, yet the text shader shows white here, so the pixel proves that the
    // topmost widget isn't drawn with its neighbours' shader.
    EXPECT_EQ(world.GetColorAt({0, 0}), kWhite);
}

TEST(Panel, ShowsAChangeOfMaterialInItsOwnFrame) {
    ToolkitWorld world({.registerScripts = RegisterTypes<Late>});
    const Ref<UIFont> font = MakeBlockFont(), otherFont = MakeBlockFont();
    const Ref<UISprite> sprite = world.AddSprite("Red", {-150, 0});
    const Ref<UITexture> texture = AddTexture(world, MakeTexture(4, 4));
    const Ref<UILabel> label = world.AddWidget<UILabel>({150, 0}, {10, 20});
    label->SetBitmapFont(font);
    label->SetText("A");
    // Must be added after the widgets: its action then changes them when their own Update has
    // already run for the frame, and the panel still has to notice.
    const Ref<Late> late = world.Add<Late>();
    world.RunFrames(2);
    late->action = [&] {
        sprite->SetAtlas(otherFont->atlas());
        sprite->SetSpriteName("Glyphs");
        texture->SetMaterial(New<Material>(Shader::Find(FixedTexts::kDefaultShader)));
        label->SetBitmapFont(otherFont);
    };
    world.RunFrames();
    // The three positions belong to the sprite, the texture and the label. The sprite was red
    // before, so white there also shows that the new atlas is in use.
    for (float x : {-150, 0, 150}) EXPECT_EQ(world.GetColorAt({x, 0}), kWhite) << x;
}

TEST(Panel, AlphaIsInheritedThroughWidgetsAndPanels) {
    ToolkitWorld world;
    const Ref<UIWidget> group = world.AddWidget();
    const Ref<UIPanel> panel = world.AddClipPanel({}, {200, 200}, group->gameObject());
    const Ref<UISprite> sprite = world.AddSprite("White", {}, {50, 50}, panel->gameObject());
    world.RunFrames();
    group->SetAlpha(0.5f);
    panel->SetAlpha(0.5f);
    world.RunFrames();
    // The factors multiply along the parents, across the panel: 0.5 * 0.5 = 0.25. On black that
    // gives 0.25 * 255, or about 63, in the low byte, which holds red.
    EXPECT_EQ(sprite->finalAlpha, 0.25f);
    EXPECT_NEAR(world.GetColorAt({0, 0}) & 0xFF, 63, 1);
    group->SetAlpha(0);
    world.RunFrames();
    EXPECT_TRUE(panel->drawCalls.empty());
    group->SetAlpha(1);
    // An alpha above 1 must look like 1.
    panel->SetAlpha(1.5f);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({0, 0}), kWhite);

    group->SetAlpha(0);
    sprite->transform()->SetParent(world.root->transform());
    // Reparenting alone isn't enough here: this call makes the widget look up its panel and its
    // parent's alpha again. Otherwise it could stay with the old panel, whose group is now at 0.
    BrixTools::MarkParentAsChanged(sprite->gameObject());
    world.RunFrames();
    EXPECT_EQ(sprite->panel, world.panel);
    EXPECT_EQ(world.GetColorAt({0, 0}), kWhite);
}

// The shadow is a child of the face, which is a child of the disabled group. One frame at alpha 1
// must be enough to show both, although the parents' alpha is worked out on demand.
TEST(Panel, ThatIsShownAgainShowsAllAtOnceAlsoBelowADisabledWidget) {
    ToolkitWorld world;
    const Ref<UIWidget> group = world.AddWidget();
    const Ref<UISprite> face = world.AddSprite("White", {}, {40, 40}, group->gameObject()),
                        shadow = world.AddSprite("Red", {}, {60, 60}, face->gameObject());
    shadow->SetDepth(face->depth() - 1); // is asked first, and asks the face
    group->SetEnabled(false);
    for (const float alpha : {0.0f, 1.0f}) {
        world.panel->SetAlpha(alpha);
        world.RunFrames();
    }
    EXPECT_EQ(world.GetColorAt({0, 0}), kWhite);
}

// The first panel holds a to d, while e, f and g have a panel each. The handlers change these
// lists while the panels are walking through them.
TEST(Panel, CallbacksMayRemoveWidgetsAndPanels) {
    ToolkitWorld world;
    std::vector<Ref<UIPanel>> panels;
    std::vector<Ref<UISprite>> sprites;
    std::string heard;
    for (char name : std::string("abcdefg")) {
        if (name == 'a' || name > 'd') panels.push_back(world.AddClipPanel({}, {200, 200}));
        sprites.push_back(world.AddSprite("White", {}, {10, 10}, panels.back()->gameObject()));
        sprites.back()->onChange = [&heard, name] { heard += name; };
    }
    world.RunFrames();
    // The first frame already called the handlers, so its letters are dropped.
    heard.clear();
    sprites[0]->onChange += [&] { sprites[0]->SetEnabled(false); };
    sprites[1]->onChange += [&] { Object::DestroyImmediate(sprites[2]->gameObject()); };
    sprites[3]->onChange += [&] { sprites[1]->SetDepth(100); };
    sprites[4]->onChange += [&] { Object::DestroyImmediate(panels[1]->gameObject()); };
    sprites[5]->onChange += [&] { panels[2]->Refresh(); };
    for (const Ref<UISprite>& sprite : sprites) sprite->SetWidth(20);
    world.RunFrames();
    // Only c is missing, as b destroys it before its turn. The others are heard once, even though
    // d moves b in the order and f refreshes its own panel from inside.
    EXPECT_EQ(heard, "abdefg");
    // Of the first panel's sprites a is disabled and c destroyed, so b and d remain, with two
    // triangles each.
    EXPECT_EQ(sprites[1]->drawCall->triangles(), 4);
}

TEST(DrawCall, IsPooledAndForgottenByADisabledPanelsWidgets) {
    ToolkitWorld world;
    const Ref<UIPanel> panel = world.Add<UIPanel>();
    const Ref<UITexture> hidden = AddTexture(world, MakeTexture(2, 2, Color::green()), panel->gameObject());
    world.RunFrames();
    const Ref<UIDrawCall> dc = hidden->drawCall;
    panel->SetEnabled(false);
    // The widget must let go at once, since the draw call is now in the pool and may go to another
    // panel.
    EXPECT_FALSE(hidden->drawCall);
    EXPECT_EQ(UIDrawCall::inactiveList().size, 1);

    const Ref<UISprite> sprite = world.AddSprite("Red", {}, {10, 10});
    world.RunFrames();
    // The world's panel takes the pooled object instead of creating one.
    EXPECT_EQ(sprite->drawCall, dc);
    // The widget's panel is still disabled, so the new texture must not reach the draw call that
    // it once used and that now shows the red sprite.
    hidden->SetMainTexture(MakeTexture(2, 2, {0, 0, 1}));
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({0, 0}), kRed);
    panel->SetEnabled(true);
    world.RunFrames();
    // The red sprite reaches only 5 units from the middle, so at 20 the texture is visible.
    EXPECT_EQ(world.GetColorAt({20, 0}), kBlue);

    Object::DestroyImmediate(dc->gameObject()); // as a game does that clears its scene
    world.RunFrames();
    // The panel replaces the draw call that was destroyed behind its back.
    EXPECT_EQ(UIDrawCall::Count(world.panel), 1);

    world.LoadLevel("Empty");
    world.RunFrames(2);
    EXPECT_TRUE(UIPanel::list.empty() && UIRoot::list.empty());
    // Neither used nor pooled draw calls may outlive the level.
    EXPECT_TRUE(Object::FindObjectsOfType(&TypeOf<UIDrawCall>()).empty());
    EXPECT_EQ(UIDrawCall::inactiveList().size, 0);
}

TEST(DrawCall, KeepsNoPictureInMemoryAfterItsLevel) {
    ToolkitWorld world;
    const auto isLoaded = [] {
        for (const Ref<Object>& texture : Resources::FindObjectsOfTypeAll(&TypeOf<Texture2D>()))
            if (texture->name() == "Backdrop") return true;
        return false;
    };
    // No reference to the widget or the texture is kept here, so the test itself doesn't hold the
    // picture in memory.
    AddTexture(world, MakeTexture(2, 2))->mainTexture()->SetName("Backdrop");
    world.RunFrames();
    EXPECT_TRUE(isLoaded());
    world.LoadLevel("Empty");
    EXPECT_FALSE(isLoaded());
}

// The vertex lists are emptied by UpdateGeometry, also when it refuses the input, so each upload
// starts with nothing but its own count.
TEST(DrawCall, UploadsWholeArraysOrTrimmedOnes) {
    ToolkitWorld world;
    const Ref<UIDrawCall> dc =
        UIDrawCall::Create("Batch", world.panel, world.atlas->spriteMaterial(), nullptr, nullptr);
    dc->panel = world.panel;
    const auto upload = [&](int count) {
        for (int i = 0; i < count; ++i) {
            dc->verts.Add({});
            dc->uvs.Add({});
            dc->cols.Add({});
        }
        dc->UpdateGeometry(1);
        return std::pair(dc->verts.buffer.Count(), dc->triangles());
    };
    // The array has grown to 128 for 100 vertices. Four vertices make a quad of two triangles: 100
    // / 4 * 2 = 50.
    EXPECT_EQ(upload(100), std::pair(128, 50));
    // 64 is exactly half of 128, so the array is still uploaded whole. 60 is less than half, and
    // the array is cut to 60.
    EXPECT_EQ(upload(64), std::pair(128, 32));
    EXPECT_EQ(upload(60), std::pair(60, 30));
    EXPECT_EQ(upload(64996), std::pair(64996, 32498));
    // 65000 vertices are too many, while 64996, one quad fewer, still pass. 6 is refused because
    // it isn't a multiple of 4.
    EXPECT_EQ(upload(65000).second, 0);
    EXPECT_EQ(upload(6).second, 0);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("65000"), HasSubstr("Vertices: 6")));
    upload(8);
    EXPECT_THAT(dc->GetComponent<MeshFilter>()->mesh()->triangles(), ElementsAre(0, 1, 2, 2, 3, 0, 4, 5, 6, 6, 7, 4));

    // Cached index buffers are compared by identity. The first stays while ten other sizes follow
    // and is dropped with the eleventh, although it is asked for in every turn: use doesn't renew
    // its place.
    const UIDrawCall::IndexBuffer oldest = UIDrawCall::GenerateCachedIndexBuffer(400, 600);
    for (int quads = 1; quads <= 11; ++quads) {
        EXPECT_EQ(UIDrawCall::GenerateCachedIndexBuffer(400, 600), oldest);
        UIDrawCall::GenerateCachedIndexBuffer(400 + 4 * quads, 600 + 6 * quads);
    }
    EXPECT_NE(UIDrawCall::GenerateCachedIndexBuffer(400, 600), oldest);
}

TEST(DrawCall, CarriesNormalsAndRenderHooks) {
    ToolkitWorld world;
    world.panel->generateNormals = true;
    const Ref<UISprite> first = world.AddSprite(), second = world.AddSprite();
    std::string heard;
    first->SetOnRender([&](const Ref<Material>& material) { heard += material->name().Utf8() + " 1;"; });
    world.RunFrames();
    second->SetOnRender([&](const Ref<Material>&) { heard += "2;"; });
    // The sprites share a draw call, so removing one hook must leave the other's in place.
    first->SetOnRender(nullptr);
    world.RunFrames();
    EXPECT_EQ(heard, "[Brix] TestAtlas 1;2;");

    const Ref<Mesh> mesh = first->drawCall->GetComponent<MeshFilter>()->mesh();
    // Vertex 7 is the last of the two sprites' eight, so normals and tangents reach to the end of
    // the mesh.
    EXPECT_TRUE(Near(mesh->normals()[7], {0, 0, -1}));
    EXPECT_TRUE(Near(mesh->tangents()[7], {1, 0, 0, -1}));
}
