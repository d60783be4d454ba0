/*
 * Checks how UIRoot derives the height of its virtual screen from the real one, and how two helper
 * components set up cameras. The first test feeds one root with a table of screen sizes and
 * settings, calling UpdateScale after each change, and the second lets frames run and reads the
 * cameras. Both depend on the rendering size, which SetRenderingSize changes for whatever follows.
 */
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "ScriptApi/Graphics/Camera.h"
#include "Tests/ToolkitCore/ToolkitTesting.h"
#include "Toolkit/Layout/UIOrthoCamera.h"
#include "Toolkit/Layout/UIViewport.h"

TEST(Root, ChoosesItsHeight) {
    using enum UIRoot::Scaling;
    struct Case {
        int width, height;
        UIRoot::Scaling style;
        bool fitWidth, fitHeight, shrinksPortrait;
        int activeHeight;
        // The active height divided by the screen's, such as 1536 / 2048 = 0.75.
        float adjustment;
    };
    // Flexible keeps the screen's height within 320 and 1536. Shrinking a portrait screen comes
    // after that limit: 1136 * 1136 / 640 gives 2016. The constrained rows fit a design of 1280 by
    // 720: at 1024 by 768 a fitted width needs 1280 * 768 / 1024 = 960, and at 2000 by 500 fitting
    // neither side gives 1280 / 4 = 320.
    const Case cases[] = {{1136, 640, Flexible, false, true, false, 640, 1},
                          {2732, 2048, Flexible, false, true, false, 1536, 0.75f},
                          {200, 160, Flexible, false, true, false, 320, 2},
                          {640, 1136, Flexible, false, true, true, 2016, 2016 / 1136.0f},
                          {1024, 768, Constrained, true, true, false, 960, 1.25f},
                          {1136, 640, Constrained, true, true, false, 721, 721 / 640.0f},
                          {1024, 768, ConstrainedOnMobiles, false, false, false, 720, 0.9375f},
                          {2000, 500, Constrained, false, false, false, 320, 0.64f},
                          {2000, 500, Constrained, false, true, false, 720, 1.44f}};
    ToolkitWorld world;
    const Ref<UIRoot> root = New<GameObject>("Root")->AddComponent<UIRoot>();
    for (const Case& c : cases) {
        // Names the row in a failure. The loop variable must stay a reference into the array for
        // this subtraction to work.
        SCOPED_TRACE(&c - cases);
        SetRenderingSize(c.width, c.height);
        root->scalingStyle = c.style;
        root->fitWidth = c.fitWidth;
        root->fitHeight = c.fitHeight;
        root->shrinkPortraitUI = c.shrinksPortrait;
        root->UpdateScale();
        EXPECT_EQ(root->activeHeight(), c.activeHeight);
        EXPECT_FLOAT_EQ(root->pixelSizeAdjustment(), c.adjustment);
        // The whole active height spans 2 world units, which is what an orthographic camera of
        // size 1 shows.
        EXPECT_EQ(root->transform()->localScale().y, 2 / float(c.activeHeight));
    }
    root->adjustByDPI = true;
    root->scalingStyle = Flexible;
    SetRenderingSize(1136, 640);
    EXPECT_EQ(root->activeHeight(), 640 * 96 / 160) << "a phone's DPI, as this machine doesn't know its own";
    EXPECT_FLOAT_EQ(root->pixelSizeAdjustment(), 96 / 160.0f);
}

TEST(Cameras, AreSizedByPixelsOrByCorners) {
    ToolkitWorld world;
    const Ref<UIOrthoCamera> ortho = New<GameObject>("Pixels")->AddComponent<UIOrthoCamera>();
    const Ref<UIViewport> viewport = New<GameObject>("Inset")->AddComponent<UIViewport>();
    viewport->sourceCamera = world.camera;
    viewport->topLeft = world.AddObject({-120, 80})->transform();
    viewport->bottomRight = world.AddObject({0, -80})->transform();
    world.RunFrames();
    // Half of the screen's 320 pixels, so one unit is one pixel.
    EXPECT_EQ(ortho->camera()->orthographicSize(), 160);
    // On a screen of 480 by 320 the left edge is (240 - 120) / 480 = 0.25 and the bottom (160 -
    // 80) / 320 = 0.25. The corners are 120 by 160 apart, a quarter of the width and half of the
    // height.
    EXPECT_TRUE(Near(viewport->camera()->rect(), {0.25f, 0.25f, 0.25f, 0.5f}));
    EXPECT_FLOAT_EQ(viewport->camera()->orthographicSize(), 0.5f);

    // An inactive corner switches the viewport's camera off.
    viewport->topLeft->gameObject()->SetActive(false);
    // A root scales the UI itself, so the pixel camera on the same object reports this and goes to
    // size 1.
    ortho->gameObject()->AddComponent<UIRoot>();
    world.RunFrames();
    EXPECT_FALSE(viewport->camera()->enabled());
    EXPECT_EQ(ortho->camera()->orthographicSize(), 1);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("UIOrthoCamera is disabled")));

    // An odd width has no middle between two pixels, and the side's centre shifts slightly to the
    // left.
    SetRenderingSize(1023, 768);
    EXPECT_FLOAT_EQ(BrixTools::GetSides(world.camera)[1].x, -1 / 1023.0f);
    EXPECT_TRUE(Near(BrixTools::GetWorldCorners(world.camera, 3)[2], {1023 / 768.0f, 1, 3}));
}
