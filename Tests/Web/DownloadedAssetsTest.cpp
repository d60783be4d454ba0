// Downloaded levels, textures and sounds in the real player.
#include "Packer/PackSound.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Device/Cache.h"
#include "Runtime/Device/CacheInfoFile.h"
#include "Runtime/Objects/FindGameObjects.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Serialize/Load/AssetBundleFiles.h"
#include "Runtime/Serialize/Load/PreloadData.h"
#include "Runtime/Web/CachedWWW.h"
#include "Runtime/WebContainer/DownloadCache.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Media/AudioSource.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Resources/AssetBundle.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Web/WWW.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/RunUntil.h"
#include "Tests/Support/WebContainerWriter.h"
#include "Tests/Support/WebServer.h"
#include <gmock/gmock.h>

namespace Api = UlmarEngine;
using Script::New;
using Script::Ref;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {
// Waits for a download and enters the level in it. Asking for the bundle comes before LoadLevel
// because it is what makes the downloaded level known to the player.
struct Ferry : Api::ScriptBehaviour {
    static void Describe(Script::Description<Ferry>& type) { type.Class<Api::ScriptBehaviour>("Test.Ferry"); }
    Script::Coroutine Cross(Script::String url) {
        const auto request = New<Api::WWW>(url);
        co_yield request;
        if (request->assetBundle()) Api::Application::LoadLevel("Island");
    }
};

// Turns objects into the bytes of a serialized file and frees them, so that objects found later
// can't be the ones that were written.
std::string StoreAndDelete(const std::vector<Object*>& objects) {
    const SerializedBytes bytes = WriteSerializedFile(objects);
    for (Object* object : objects) DeleteObjectUnlocked(*object);
    FreeDestroyedObjects();
    return {bytes.begin(), bytes.end()};
}

struct DownloadedAssets : testing::Test {
    DownloadedAssets() {
        // The game is built in an optional so that these variables are set before it starts. Its
        // cache then lies in the server's temporary folder and each test begins with an empty one.
        for (const char* name : {"XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_STATE_HOME"})
            setenv(name, server.folder.path.c_str(), 1);
        // The level has a listener because some of the tests play sounds.
        game.emplace(
            std::vector<LevelSource>{{"Quay", [](auto& scene) { AddComponent(Place(scene, "Ear"), "AudioListener"); }}},
            PackedGame::Options{.registerScripts = Script::RegisterTypes<Ferry>});
    }
    bool Play(auto isReached) {
        return RunUntil([&] { game->RunFrames(); }, isReached);
    }

    // Publishes a level with one object, Palm, and returns its URL. The container holds two files,
    // as for a built level: the shared assets with the bundle's own objects, and the level itself.
    std::string PublishIsland() {
        const std::string assets = StoreAndDelete({CreateObject<PreloadData>(), CreateObject<AssetBundle>()});
        GameObject* palm = GameObject::Create("Palm");
        palm->SetActive(true);
        Transform* transform = palm->GetTransform();
        const SerializedBytes level = WriteSerializedFile(std::vector<Object*>{palm, transform});
        // Palm must be gone from memory before a test starts, or finding it would prove nothing
        // about the download.
        DestroyObjectChecked(palm);
        return server.Publish("island", WriteWebContainer({{"BuildPlayer-Island.sharedAssets", assets},
                                                           {"BuildPlayer-Island", {level.begin(), level.end()}}}));
    }

    // Declared before the game, so the server still answers while the game is shut down.
    WebServer server;
    std::optional<PackedGame> game;
};
} // namespace

TEST_F(DownloadedAssets, AScriptLoadsALevelFromACompressedBundle) {
    const std::string url = PublishIsland();
    const Ref<Ferry> ferry = New<Api::GameObject>("Ferry")->AddComponent<Ferry>();
    ferry->StartCoroutine(ferry->Cross(url));
    EXPECT_TRUE(Play([] { return GameObjectFindByPath("Palm") != nullptr; }));
    // The script is destroyed with the level it left, and a reference to a destroyed object counts
    // as false.
    EXPECT_FALSE(ferry);
}

TEST_F(DownloadedAssets, ACachedBundleNeedsNoServerTheSecondTime) {
    const std::string url = PublishIsland();
    // The same URL and version are asked for twice. The first pass downloads and fills the cache,
    // and the second must find the entry there.
    for (const WWW::RequestKind kind : {WWW::kPlain, WWW::kFromCache}) {
        const CountedRef<WWW> request = WWW::Create(url.c_str(), {}, {}, {true, 7});
        EXPECT_EQ(request->GetRequestKind(), kind);
        ASSERT_TRUE(Play([&] { return request->IsDone(); }));
        AssetBundle* bundle = GetStreamedAssetBundle(*request);
        ASSERT_NE(bundle, nullptr);
        // Asking again must give the same bundle, not load a second one.
        EXPECT_EQ(GetStreamedAssetBundle(*request), bundle);
        game->LoadLevel("Island");
        EXPECT_NE(GameObjectFindByPath("Palm"), nullptr);
        // Leaving the level removes this pass's Palm, so the next pass has to bring its own.
        game->LoadLevel("Quay");
        UnloadAssetBundle(*bundle, true);
        // From here on the server has nothing to offer, so the second pass can succeed only from
        // the cache.
        std::filesystem::remove(server.folder / "island");
    }
    // An entry counts for its version alone: 8 isn't satisfied by the stored 7.
    EXPECT_EQ(WWW::Create(url.c_str(), {}, {}, {true, 8})->GetRequestKind(), WWW::kPlain);

    // One second past the limit is enough to make the entry stale, whereas the same request found
    // it in the second pass.
    const int64_t longAgo = time(nullptr) - Cache::kExpirationDelay - 1;
    WriteEntryInfo(GetDownloadCache()->GetEntryPath(url, 7), {"BuildPlayer-Island"}, longAgo);
    EXPECT_EQ(WWW::Create(url.c_str(), {}, {}, {true, 7})->GetRequestKind(), WWW::kPlain) << "the entry has expired";
}

TEST_F(DownloadedAssets, ACachedBundleThatWasCutOffIsDownloadedAgain) {
    const std::string url = PublishIsland();
    const auto canLoad = [&] {
        const CountedRef<WWW> request = WWW::Create(url.c_str(), {}, {}, {true, 7});
        EXPECT_TRUE(Play([&] { return request->IsDone(); }));
        AssetBundle* bundle = GetStreamedAssetBundle(*request);
        // The bundle is unloaded each time so that the next call has to load it anew rather than
        // meet the one still in memory.
        if (bundle) UnloadAssetBundle(*bundle, true);
        return bundle != nullptr;
    };
    EXPECT_TRUE(canLoad());
    // The entry's other files stay as they are. Only the level is cut to its first 100 bytes, so
    // the entry is still found and the damage shows when it is loaded.
    std::filesystem::resize_file(GetDownloadCache()->GetEntryPath(url, 7) + "/BuildPlayer-Island", 100);
    EXPECT_FALSE(canLoad());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("is damaged or incomplete"), HasSubstr("can't be loaded")));
    // The failed attempt must have given up the entry, so that this one fetches it from the
    // server, where it is still published.
    EXPECT_TRUE(canLoad());
}

TEST_F(DownloadedAssets, APictureBecomesATexture) {
    const Script::Bytes png = New<Api::Texture2D>(5, 3)->EncodeToPNG();
    const auto request = New<Api::WWW>(server.Publish("icon.png", std::string(png.begin(), png.end())));
    EXPECT_NE(request->texture()->width(), 5) << "a placeholder until it is downloaded";
    ASSERT_TRUE(Play([&] { return request->isDone(); }));
    EXPECT_EQ(request->texture()->width(), 5);
}

TEST_F(DownloadedAssets, TransfersOutlastALevelChangeAndEndWithTheEngine) {
    PublishIsland();
    const auto addFerry = [&] {
        const Ref<Ferry> ferry = New<Api::GameObject>("Ferry")->AddComponent<Ferry>();
        // Under /halting the server sends about half and waits until /go-on is requested, which
        // keeps the transfer open across the level change.
        ferry->StartCoroutine(ferry->Cross(server.URL("/halting/island")));
        return ferry;
    };
    const Ref<Ferry> sunk = addFerry();
    // This second Ferry survives the change of level and the first does not, so the Palm found
    // below is the work of the survivor.
    Api::Object::DontDestroyOnLoad(addFerry()->gameObject());
    game->RunFrames(3);
    game->LoadLevel("Quay");
    EXPECT_FALSE(sunk);
    New<Api::WWW>(server.URL("/go-on"))->WaitUntilDone();
    EXPECT_TRUE(Play([] { return GameObjectFindByPath("Palm") != nullptr; }));

    // This server is never told to go on, so both transfers are still open when the engine ends.
    // It is declared here so that it outlives the reset below.
    const WebServer stalling;
    stalling.Publish("horn.wav", EncodeWAV({std::vector<float>(44100, 0.5f)}));
    stalling.Publish("cargo", WriteWebContainer({{"CAB", std::string(1 << 20, 'x')}}, {.compressed = false}));
    const auto sound = New<Api::WWW>(stalling.URL("/halting/horn.wav"));
    const auto cargo = New<Api::WWW>(stalling.URL("/halting/cargo"));
    ASSERT_TRUE(Play([&] { return sound->progress() > 0.49f && cargo->progress() > 0.49f; }));
    const auto horn = New<Api::GameObject>("Horn")->AddComponent<Api::AudioSource>();
    // The clip is taken from a request that is only half complete, so the sound reads from a
    // transfer that has stopped.
    horn->SetClip(sound->GetAudioClip(false, true));
    horn->Play();
    game->RunFrames(40); // until the sound runs out of data
    // Ending the engine must not wait for the rest of the data, or the test would hang here.
    game.reset();
}

TEST_F(DownloadedAssets, AClipPlaysWhileItDownloads) {
    // Two seconds of sound, of which the first half arrives before the server halts.
    server.Publish("horn.wav", EncodeWAV({std::vector<float>(2 * 44100, 0.5f)}));
    Ref<Api::WWW> request = New<Api::WWW>(server.URL("/halting/horn.wav"));
    ASSERT_TRUE(Play([&] { return request->progress() > 0.49f; }));

    const auto horn = New<Api::GameObject>("Horn")->AddComponent<Api::AudioSource>();
    horn->SetClip(request->GetAudioClip(false, true));
    request = nullptr; // the clip keeps the request alive
    horn->Play();
    game->RunFrames(150); // longer than the whole sound
    // 150 frames are 2.5 s at 60 a second. A clip that took the end of the data for the end of the
    // sound would have stopped after one.
    EXPECT_TRUE(Unwrap<AudioSource>(horn)->IsPlaying()) << "it must wait for its second half";

    New<Api::WWW>(server.URL("/go-on"))->WaitUntilDone();
    // Once the rest has arrived the sound must play on and stop by itself.
    EXPECT_TRUE(Play([&] { return !Unwrap<AudioSource>(horn)->IsPlaying(); }));
}
