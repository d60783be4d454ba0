// Plays all levels of the sample over and over: no resources may accumulate.
#include "Runtime/GfxDevice/gles/Buffers/DataBufferPoolGLES30.h"
#include "Runtime/GfxDevice/threaded/DeviceThread.h"
#include "Runtime/Objects/Loading/UnusedAssets.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Serialize/Load/AssetBundle.h"
#include "Runtime/Serialize/Load/PreloadData.h"
#include "Samples/Levels/SampleLevels.h"
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Graphics/MeshFilter.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/IMGUI/GUIUtility.h"
#include "ScriptApi/IMGUI/Layout/GUILayoutUtility.h"
#include "ScriptApi/Resources/AssetBundle.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Time.h"
#include "ScriptApi/Web/WWW.h"
#include "Tests/Soak/Census.h"
#include "Tests/Soak/Devices.h"
#include "Tests/Soak/GLNames.h"
#include "Tests/Soak/Soak.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/WebContainerWriter.h"
#include <fstream>
#include <gmock/gmock.h>

namespace Api = UlmarEngine;
using Script::New;
using Script::Ref;

namespace {
constexpr int kFramesAVisit = 3;

std::string Store(const std::vector<Object*>& objects) {
    const SerializedBytes bytes = WriteSerializedFile(objects);
    // Built from iterators, so that zero bytes in the file don't end the string.
    return {bytes.begin(), bytes.end()};
}

std::string Publish(const std::string& name, const std::vector<WebContainerFile>& files) {
    const std::string path = GetScratchFolder() + "/" + name;
    // The stream is a temporary that closes at the end of this statement, so the file is complete
    // before anyone gets its URL.
    std::ofstream(path) << WriteWebContainer(files);
    return "file://" + path;
}

/// Publishes a bundle with a texture, and a prefab with a mesh.
std::string PublishAssets() {
    const auto mesh = New<Api::Mesh>();
    mesh->SetVertices({{0, 0, 0}, {0, 1, 0}, {1, 0, 0}});
    mesh->SetTriangles({0, 1, 2});
    const auto filter = New<Api::GameObject>("Crate")->AddComponent<Api::MeshFilter>();
    filter->SetMesh(mesh);
    GameObject* prefab = Unwrap<GameObject>(filter->gameObject());
    Object* texture = Unwrap<Object>(New<Api::Texture2D>(8, 8));
    auto* bundle = CreateObject<AssetBundle>();
    bundle->m_MainAsset = {0, 0, prefab};
    // UseAssetBundle asks for the texture by this name, and for the prefab as the main asset.
    bundle->m_Container.emplace("flag", AssetBundle::AssetInfo{0, 0, texture});
    const std::string file =
        Store({bundle, texture, Unwrap<Object>(mesh), prefab, prefab->GetTransform(), Unwrap<Object>(filter)});
    // Must come after Store, which reads the bundle.
    DeleteObjectUnlocked(*bundle);
    return Publish("assets", {{"CAB-assets", file}});
}

/// Publishes the game's second level again, as "Downloaded". It uses the assets of the game itself.
std::string PublishLevel() {
    // The container needs a file for the level's shared assets, too. It gets one with an empty
    // preload list and an empty bundle, while the level's own bytes are copied as they are.
    const std::vector<Object*> contents = {CreateObject<PreloadData>(), CreateObject<AssetBundle>()};
    const std::string assets = Store(contents);
    for (Object* object : contents) DeleteObjectUnlocked(*object);
    std::ifstream level(GetPackedSample() + "/Data/level0");
    return Publish("level", {{"BuildPlayer-Downloaded.sharedAssets", assets},
                             {"BuildPlayer-Downloaded", {std::istreambuf_iterator(level), {}}}});
}

/// Empties caches whose size varies or grows by design: free vertex buffers, and the immediate-mode GUI's layouts, one
/// for each script that ever had an OnGUI, and states of controls.
void EmptyCaches() {
    // Keeps the device's worker away from the pool while it is cleared.
    const ScopedDeviceOwnership ownership;
    GetDataBufferPoolGLES30().Clear();
    Script::TypeOf<Api::GUILayoutUtility>().resetStatics();
    Script::TypeOf<Api::GUIStateObjects>().resetStatics();
}

// Keeps one game running and takes it through rounds that are all alike. Each ends in the first
// level with its caches emptied, so that what is counted after one round can be compared with what
// is counted after another.
class Traveller {
public:
    explicit Traveller(const SampleInShell::Options& options) : m_Game(options) {}

    // Loads each level alone and then adds its successor: with levels A, B and C that is A+B, B+C
    // and C+A. Then come the downloaded level, added to itself, and the way home. Both kinds of
    // loading and both kinds of unloading a bundle happen in each round.
    void MakeRound() {
        for (size_t i = 0; i < m_Levels.size(); ++i) {
            Load(m_Levels[i].name, false);
            Swipe();
            // Even levels unload the bundle but keep the objects loaded from it, which
            // UnloadUnusedAssets has to find; odd ones unload those as well.
            UseAssetBundle(i % 2);
            Load(m_Levels[(i + 1) % m_Levels.size()].name, true);
            UnloadUnusedAssets();
            m_Game.RunFrames(kFramesAVisit);
        }
        const Ref<Api::AssetBundle> bundle = Download(m_LevelURL);
        Load("Downloaded", false);
        Load("Downloaded", true);
        // The bundle holds the level "Downloaded", so it must stay until both loads are through.
        bundle->Unload(false);
        ComeHome();
    }

private:
    /// Loads without frames in between, so that each round has the same number of frames.
    void Load(const std::string& name, bool additive) {
        Api::Application::LoadLevelAsync(Script::String(name), -1, additive, true);
        m_Game.RunFrames(kFramesAVisit);
    }

    // On a screen of 480 by 320 points, drags from (240, 160) to (120, 80). The frames between the
    // steps let the game see the press, the move and the lift one by one.
    void Swipe() {
        const App::Rect screen = App::GetMainScreen().GetBounds();
        const int finger = m_Game.machine.PressFinger({screen.width / 2, screen.height / 2});
        m_Game.RunFrames();
        m_Game.machine.MoveFinger(finger, {screen.width / 4, screen.height / 4});
        m_Game.RunFrames();
        m_Game.machine.LiftFinger(finger, true);
        m_Game.RunFrames();
    }

    Ref<Api::AssetBundle> Download(const std::string& url) {
        const auto request = New<Api::WWW>(Script::String(url));
        // Blocks instead of running frames, so the time that a download takes doesn't change the
        // number of frames in a round.
        request->WaitUntilDone();
        return request->assetBundle();
    }

    void UseAssetBundle(bool unloadsAll) {
        const Ref<Api::AssetBundle> bundle = Download(m_AssetsURL);
        EXPECT_TRUE(bundle->Load("flag", &Script::TypeOf<Api::Texture2D>()));
        EXPECT_TRUE(Api::Object::Instantiate(bundle->mainAsset()));
        m_Game.RunFrames();
        bundle->Unload(unloadsAll);
    }

    // The order matters: the first level replaces all others, the frames then let pools and
    // delayed calls run out, and only after that are unused assets unloaded. EmptyCaches comes
    // after the last frame, as further frames could fill the caches again.
    void ComeHome() {
        constexpr int kFramesToAgePools = 20; // frees unused temporary render textures
        Load(m_Levels[0].name, false);
        Api::Time::SetTimeScale(100); // delayed calls of destroyed objects are kept until they are due
        m_Game.RunFrames(kFramesToAgePools);
        // The next round has to start at normal speed, like the first one.
        Api::Time::SetTimeScale(1);
        UnloadUnusedAssets();
        m_Game.RunFrames();
        EmptyCaches();
        // An additive level doesn't bring its navigation mesh.
        EXPECT_THAT(TakeReports(), testing::Each("Failed to create agent because there is no valid NavMesh"));
        TakePrintedText();
    }

    // Must stay the first member: members are initialised in this order, and PublishAssets and
    // PublishLevel create objects, for which the engine has to be running.
    SampleInShell m_Game;
    const std::vector<LevelSource> m_Levels = GetSampleLevels();
    const std::string m_AssetsURL = PublishAssets(), m_LevelURL = PublishLevel();
};

struct Rounds : OnEachDevice {};

// 128 << 10 is 131,072 bytes.
constexpr long kSlackInBytes = 128 << 10; // for containers that grow by doubling, and for malloc's rounding
constexpr long kSlackInBlocks = 4;        // for what varies by frame: a dynamic mesh's buffers, an empty list

// The prefix of a census name decides: "bytes in ..." may grow by kSlackInBytes, "blocks under
// ..." and "GL buffers" by 4, and the rest, such as "threads" or "GL textures", not at all.
long GetSlack(const std::string& name) {
    if (name.starts_with("bytes")) return kSlackInBytes;
    return name.starts_with("blocks") || name == "GL buffers" ? kSlackInBlocks : 0;
}

// A name that is new in the second census counts from 0, so a first object of some class fails.
// With "GL buffers" at 9 before, 13 passes and 14 fails. Names that have shrunk or gone pass.
void ExpectNoGrowth(const Census& before, const Census& after) {
    for (const auto& [name, count] : after)
        EXPECT_LE(count, (before.contains(name) ? before.at(name) : 0) + GetSlack(name)) << name;
}
} // namespace

INSTANTIATE_TEST_SUITE_P(On, Rounds, testing::ValuesIn(kSoakDevices), OnEachDevice::GetName);

TEST_P(Rounds, LeaveNothingBehind) {
    constexpr int kRoundsToFillCaches = 2;
    if (GetParam().api == kRenderingAPIMetal) GTEST_SKIP() << "its draw calls can't be skipped: minutes a round";
    // Compares pointers, not text. That works because the parameter is a copy of the table's entry
    // and points to the same literal.
    const bool isUsualDevice = GetParam().name == kSoakDevices[0].name;
    // The first two rounds only fill caches, so a short run measures one round and a full one 198,
    // or 8 on the other devices. Over 198 rounds even one lost block a round is far beyond the
    // slack of 4.
    const int rounds = isUsualDevice ? ChooseLength(3, 200) : ChooseLength(0, 10);
    if (!rounds) GTEST_SKIP() << "only at full length";
    PlayInChild([&] {
        // Must come before the Traveller, whose game makes the device and so loads the OpenGL
        // functions.
        WatchGLNames();
        Traveller traveller(GetOptions(""));
        SkipDrawCalls();
        for (int round = 0; round < kRoundsToFillCaches; ++round) traveller.MakeRound();
        const Census before = TakeCensus();
        // The heap is measured after the first census and before the second. The first census is
        // thus part of both figures and the second of neither, so their own allocations don't look
        // like growth.
        const HeapUse heapBefore = MeasureGeneralHeap();
        for (int round = kRoundsToFillCaches; round < rounds; ++round) traveller.MakeRound();
        const HeapUse heap = MeasureGeneralHeap();
        const Census after = TakeCensus();

        printf("The general heap went from %ld blocks and %ld bytes to %ld and %ld.\n", heapBefore.blocks,
               heapBefore.bytes, heap.blocks, heap.bytes);
        ExpectNoGrowth(before, after);
        // The heap's totals have no names, so a failure here only tells that something grew. The
        // census above can tell what.
        EXPECT_LE(heap.blocks, heapBefore.blocks + kSlackInBlocks);
        EXPECT_LE(heap.bytes, heapBefore.bytes + kSlackInBytes);
    });
}
