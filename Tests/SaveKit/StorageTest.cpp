// Where saves go, and that they are not lost.
#include "Packer/PackSound.h"
#include "Platform/App/System/Preferences.h"
#include "SaveKit/KS9Auto.h"
#include "SaveKit/KS9Web.h"
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Media/AudioClip.h"
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "Tests/SaveKit/SaveTest.h"
#include "Tests/Support/ChildProcess.h"
#include "Tests/Support/RunUntil.h"
#include "Tests/Support/WebServer.h"
#include <csignal>
#include <iostream>
#include <sys/inotify.h>
#include <sys/resource.h>

TEST_F(Saves, IdentifiersNameFilesFoldersAndSettings) {
    const struct {
        const char *identifier, *key;
        std::string file, folder;
        PathType type;
    } cases[] = {
        {"a/b.c.sav?tag=x", "a/b.c.sav", folder + "/a/b.c.sav", folder + "/a", PathType::File},
        {"a/", "a/", folder + "/a/", folder + "/a", PathType::Folder},
        {"/x/y", "/x/y", "/x/y", "/x", PathType::File},
        {"HTTPS://h/s?password=p", "HTTPS://h/s", "HTTPS://h/s", folder + "/HTTPS://h", PathType::URL},
    };
    for (const auto& each : cases) {
        const KS9FilenameData name = KS9Settings(each.identifier).filenameData;
        EXPECT_EQ(
            std::tuple(name.playerPrefsPath.Utf8(), name.filePath.Utf8(), name.directoryPath().Utf8(), name.pathType),
            std::tuple(each.key, each.file, each.folder, each.type));
    }

    KS9Settings settings;
    settings.SetTag("kept");
    const KS9Settings clone = settings.Clone("a?ENCRYPT=true&saveuv=False&boat=1&webpass=secret");
    EXPECT_TRUE(clone.encrypt && clone.saveUV && clone.tag() == "kept" && clone.encryptionPassword == kPassword);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("'saveuv' can't be 'False'"), HasSubstr("no parameter 'boat'")));
    EXPECT_THROW(KS9Settings("a?password=secret&tag"), IndexOutOfRangeException);
    EXPECT_THAT(TakeReports(), ElementsAre(Not(HasSubstr("secret"))));
}

TEST_F(Saves, TagsAreReplacedRenamedAndDeletedInEveryMode) {
    for (const SaveLocation location : {SaveLocation::File, SaveLocation::PlayerPrefs})
        for (const OptimizeMode optimize : {OptimizeMode::Fast, OptimizeMode::LowMemory})
            for (const KS9FileMode mode : {KS9FileMode::Create, KS9FileMode::Append, KS9FileMode::Open}) {
                KS9Settings settings(location);
                settings.optimizeMode = optimize;
                KS9::Save("a long first value", "a?tag=x", settings);
                settings.fileMode = mode;
                KS9::Save(2, "a?tag=y", settings);
                KS9::Save(3, "a?tag=z", settings);
                KS9::Save(1, "a?tag=x", settings);
                KS9Reader::Create("a", settings).CacheFile();
                KS9::Rename("a?tag=z", "other?tag=longer", settings);
                KS9::Rename("a?tag=absent", "a?tag=y", settings);
                EXPECT_THAT(ToTexts(KS9::GetTags("a", settings)), ElementsAre("x", "longer", "y"));
                EXPECT_EQ(KS9::Load<int>("a?tag=y", settings), 2);

                KS9::Delete("a?tag=longer", settings);
                KS9::Rename("a", "b/c", settings);
                KS9::Rename("a", "b/c", settings);
                KS9::Delete("a?tag=x", settings);
                EXPECT_FALSE(KS9::Exists("a", settings));
                EXPECT_THAT(ToTexts(KS9::GetTags("b/c", settings)), ElementsAre("x", "y"));
                KS9::Delete("b/c", settings);
            }
    EXPECT_THAT(ToTexts(KS9::GetFiles("")), IsEmpty());
    KS9::Rename("b/", "old/slots/b/");
    EXPECT_THAT(ToTexts(KS9::GetFolders("old/slots/")), ElementsAre("b"));
}

TEST_F(Saves, RawDataKeepsItsZerosAndStaleCachesAreNoticed) {
    for (const char* identifier : {"raw", "raw?savelocation=prefs"}) {
        KS9::AppendRaw(Bytes{1, 0}, identifier);
        KS9::AppendRaw(Bytes{0}, identifier);
        EXPECT_THAT(KS9::LoadRaw(identifier), ElementsAre(1, 0, 0));
    }
    KS9::Save(1, "a?tag=x");
    KS9::CacheFile("a");
    KS9::Save("moves the other", "./a?tag=y");
    EXPECT_EQ(KS9::Load<int>("a?tag=x"), 1);

    KS9::SaveImage(New<Texture2D>(5, 3), "picture.png");
    EXPECT_EQ(KS9::LoadImage("picture.png")->width(), 5);
    const std::string wav = EncodeWAV({std::vector<float>(100)});
    KS9::SaveRaw(Bytes(wav.begin(), wav.end()), "100% horn.wav");
    EXPECT_TRUE(KS9::LoadAudio("100% horn.wav"));
}

TEST_F(Saves, AmbiguousIdentifiersAndMissingFoldersDeleteNothing) {
    KS9::Save(1, "a?tag=x");
    KS9::Delete("a?tag=what?");
    KS9::Rename("a?tag=what?", "b");
    KS9::Rename("a?tag=x", "a?tag=what?");
    EXPECT_EQ(KS9::Load<int>("a?tag=x"), 1);
    EXPECT_EQ(TakeReports().size(), 5u);

    KS9::Save(1, "a?tag=x", KS9Settings(SaveLocation::PlayerPrefs));
    KS9::Save(2, "a?tag=what?", KS9Settings(SaveLocation::PlayerPrefs));
    EXPECT_EQ(KS9::Load<int>("a?tag=x&savelocation=prefs"), 1);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("question mark")));

    KS9::Save(2, "b");
    EXPECT_THROW(KS9::Rename("a", "b"), IOException);
    KS9Settings homeless("a");
    homeless.filenameData.persistentPath = "";
    EXPECT_THROW(KS9Writer{homeless}, DirectoryNotFoundException);
    EXPECT_THROW(KS9File::Delete(homeless), DirectoryNotFoundException);

    KS9::Rename("/", "b/"); // refused as Delete is, but harmless if it were not
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("the whole disk")));

    KS9::DeleteDefaultFolder();
    EXPECT_FALSE(KS9::Exists(""));
    EXPECT_THROW(KS9::Save(1, ""), IOException);
    EXPECT_NO_THROW(KS9::Save(1, "a")) << "the failed save must not put a file in the folder's place";
}

TEST_F(Saves, AWriterOutlastsFailuresAndOtherWriters) {
    for (const OptimizeMode mode : {OptimizeMode::Fast, OptimizeMode::LowMemory}) {
        KS9Settings settings;
        settings.optimizeMode = mode;
        KS9Writer writer = KS9Writer::Create("a", settings);
        writer.Write(1, "x");
        EXPECT_THROW(writer.Write(Array<String>{"half", nullptr}, "names"), ArgumentException);
        KS9::Save("meanwhile", "a?tag=y", settings);

        const Bytes sound = KS9::LoadRaw("a");
        KS9::AppendRaw("damage", "a");
        for (int attempt = 0; attempt < 2; ++attempt) EXPECT_THROW(writer.Save(), KS9InvalidDataException);
        KS9::SaveRaw(sound, "a");
        writer.Save();
        EXPECT_THAT(ToTexts(KS9::GetTags("a")), ElementsAre("x", "y"));

        KS9::Save(3, "a?tag=z", settings);
        writer.Write(2, "y");
        writer.Save();
        EXPECT_THAT(ToTexts(KS9::GetTags("a")), ElementsAre("x", "y", "z"));
        EXPECT_EQ(KS9::Load<int>("a?tag=y"), 2);

        writer.WriteHeader("open", Key::_Null, KS9Types::Of<int>());
        EXPECT_THROW(writer.Save(), InvalidOperationException);
        KS9::Delete("a");
    }
}

TEST_F(Saves, AWriterReplacesAndDropsStoredTags) {
    for (const char* tag : {"x", "y", "z"}) KS9::Save("stored", String("a?tag=") + tag);
    KS9::CacheFile("a");
    KS9Writer writer = KS9Writer::Create("a");
    writer.Write("new", "y");
    writer.Delete("x");
    EXPECT_TRUE(writer.Delete());
    writer.Save();
    EXPECT_THAT(ToTexts(KS9::GetTags("a")), ElementsAre("y", "z"));
    EXPECT_EQ(KS9::Load<String>("a?tag=y"), "new");
    EXPECT_EQ(KS9::Load<String>("a?tag=z"), "stored");
    EXPECT_FALSE(KS9Writer::Create("a").Delete()) << "no tag was marked for deletion";
}

TEST_F(Saves, StoredRecordsThatAWriterHasTakenInCanStillBeChanged) {
    for (const OptimizeMode mode : {OptimizeMode::Fast, OptimizeMode::LowMemory}) {
        KS9Settings settings;
        settings.optimizeMode = mode;
        for (const char* tag : {"x", "y", "z"}) KS9::Save(tag, String("a?tag=") + tag, settings);
        KS9Writer writer = KS9Writer::Create("a", settings);
        EXPECT_FALSE(writer.Delete());
        writer.Write("new", "y");
        writer.Delete("x");
        writer.Save();
        EXPECT_EQ(KS9::Load<String>("a?tag=y"), "new");
        EXPECT_THAT(ToTexts(KS9::GetTags("a")), ElementsAre("y", "z"));

        KS9Writer renamer = KS9Writer::Create("a", settings);
        EXPECT_TRUE(renamer.Rename("y", "a longer name") && renamer.Rename("z", "c"));
        EXPECT_FALSE(renamer.Rename("y", "d"));
        renamer.Save(false);
        EXPECT_THAT(ToTexts(KS9::GetTags("a")), ElementsAre("a longer name", "c"));

        KS9::Rename("a?tag=c", "a?tag=a longer name", settings);
        EXPECT_EQ(KS9::Load<String>("a?tag=a longer name"), "z");
        EXPECT_THAT(ToTexts(KS9::GetTags("a")), ElementsAre("a longer name"));
        KS9::Delete("a");
    }
}

TEST(SavedMeshes, AreNotReplacedByOneThatCannotBeRead) {
    const SaveWorld world;
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices({{1, 2, 3}});
    KS9::Save(mesh, "a");
    SetFields(mesh, {{"m_IsReadable", false}});
    EXPECT_THROW(KS9::Save(mesh, "a"), InvalidOperationException);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Not allowed")));
    EXPECT_EQ(KS9::Load<Ref<Mesh>>("a")->vertexCount(), 1);
}

TEST(SaveResources, AreReadButNotWritten) {
    const SaveWorld world([](auto&) {
        const Bytes record = FromHex("7e0161 06000000 02 07000000 7b");
        AddResource("Saves/start",
                    MakeAsset("TextAsset", "start", {{"m_Script", std::string(record.begin(), record.end())}}));
    });
    const KS9Settings resources(SaveLocation::Resources);
    EXPECT_EQ(KS9::Load<int>("Saves/start.bytes?tag=a", resources), 7);
    EXPECT_TRUE(KS9::Exists("Saves/start.bytes?tag=a", resources));
    EXPECT_FALSE(KS9::Exists("absent.bytes?tag=a", resources));
    KS9::Save(8, "Saves/start.bytes?tag=a", resources);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("can't be written")));
}

TEST_F(Saves, AFullDiskThrowsAndKeepsTheOldFile) {
    KS9::Save(1, "a?tag=x");
    const auto handler = signal(SIGXFSZ, SIG_IGN);
    rlimit before, full;
    getrlimit(RLIMIT_FSIZE, &before);
    full = {100, before.rlim_max};
    for (const OptimizeMode mode : {OptimizeMode::Fast, OptimizeMode::LowMemory}) {
        KS9Settings settings;
        settings.optimizeMode = mode;
        int failures = 0;
        setrlimit(RLIMIT_FSIZE, &full);
        try {
            KS9::Save(Array<int>(100), "a?tag=x", settings);
        } catch (const IOException&) { ++failures; }
        try {
            KS9::AppendRaw(Bytes(90, 1), "a", settings);
        } catch (const IOException&) { ++failures; }
        setrlimit(RLIMIT_FSIZE, &before);
        EXPECT_EQ(failures, 2);
        EXPECT_THAT(ToTexts(KS9::GetTags("a")), ElementsAre("x"));
        EXPECT_EQ(KS9::Load<int>("a?tag=x"), 1);
        EXPECT_THAT(ToTexts(KS9::GetFiles("")), ElementsAre("a"));
    }
    signal(SIGXFSZ, handler);
}

// ---- two copies of a game, which are killed

constexpr int kItems = 3000;

/// The program of one copy. It reads a folder and its own name from its input, saves there round after round, and
/// prints the rounds that it has finished.
TEST(Killed, DISABLED_SavesUntilItIs) {
    std::string folder, name;
    std::cin >> folder >> name;
    setenv("TMPDIR", folder.c_str(), 1); // what it leaves when it is killed goes with the test's own files
    SaveWorld world;
    App::GetPreferences().Open(folder + "/Preferences.plist");
    for (int round = 1;; ++round) {
        KS9Settings settings;
        settings.optimizeMode = round % 2 ? OptimizeMode::Fast : OptimizeMode::LowMemory;
        const Array<int> value(kItems, round);
        KS9::Save(value, folder + "/a?tag=x" + name, settings);
        KS9::Save(value, folder + "/a?tag=unnamed" + name, settings);
        KS9::Rename(folder + "/a?tag=unnamed" + name, folder + "/a?tag=y" + name, settings);
        KS9::Save(value, "prefs" + name + "?tag=x&savelocation=prefs");
        PlayerPrefs::Save();
        std::cout << "round " << round << std::endl;
    }
}

namespace {
class Copy {
public:
    Copy(const std::string& folder, std::string name) : name(std::move(name)) {
        m_Process.WriteLine(folder);
        m_Process.WriteLine(this->name);
    }
    void PlayUntil(int round) {
        while (finished < round && !m_Process.HasEnded()) Listen();
    }
    void Kill() { m_Process.Kill(); }
    void HearItsLast() {
        while (!m_Process.HasEnded()) Listen();
    }
    const std::string name;
    int finished = 0;

private:
    void Listen() {
        const std::string line = m_Process.ReadLine();
        if (line.starts_with("round ")) finished = std::stoi(line.substr(6));
    }
    ChildProcess m_Process{{"/proc/self/exe", "--gtest_filter=*SavesUntilItIs", "--gtest_also_run_disabled_tests"}};
};
} // namespace

TEST_F(Saves, KilledCopiesOfAGameLeaveEachTagWithItsLastValueOrTheNext) {
    std::filesystem::create_directories(folder);
    for (int attempt = 0; attempt < 6; ++attempt) {
        Copy copies[] = {{folder, "A"}, {folder, "B"}};
        for (Copy& copy : copies) copy.PlayUntil(2);
        std::this_thread::sleep_for(std::chrono::microseconds(700 * attempt * attempt));
        for (Copy& copy : copies) copy.Kill();
        for (Copy& copy : copies) copy.HearItsLast();

        EXPECT_THAT(ToTexts(KS9::GetFiles("", "a*")), ElementsAre("a"));
        App::GetPreferences().Open(folder + "/Preferences.plist");
        for (const Copy& copy : copies)
            for (const std::string& identifier :
                 {"a?tag=x" + copy.name, "a?tag=y" + copy.name, "prefs" + copy.name + "?tag=x&savelocation=prefs"}) {
                const Array<int> saved = KS9::LoadArray<int>(identifier);
                EXPECT_THAT(saved[0], testing::AnyOf(copy.finished, copy.finished + 1)) << identifier;
                EXPECT_EQ(saved, Array<int>(kItems, saved[0]));
            }
    }
}

// ---- KS9Auto and KS9Web

TEST(AutoSave, RestoresAnObjectWhateverItsName) {
    const char* kName = "Crate?password=x&y";
    SaveWorld world([&](SaveWorld::Scene scene) {
        const Ref<KS9Auto> saver = Place(scene, kName)->gameObject()->AddComponent<KS9Auto>();
        saver->savePosition = saver->saveBoxCollider = saver->saveMesh = saver->encrypt = true;
        saver->saveInterval = 1;
    });
    const auto crate = [&] { return GameObject::Find(kName); };
    crate()->transform()->SetPosition({1, 2, 3});
    world.game->RunFrames(10, 0.2);
    EXPECT_THAT(ToTexts(KS9::GetTags("auto.sav")), ElementsAre(kName + std::string("_position")));

    crate()->AddComponent<BoxCollider>()->SetSize({4, 5, 6});
    world.game->LoadLevel("Second");
    world.game->LoadLevel("First");
    EXPECT_EQ(crate()->transform()->position().z, 3);
    EXPECT_EQ(crate()->GetComponent<BoxCollider>()->size().z, 6);
}

TEST(AutoSave, ObjectsThatAreDueTogetherShareOneSave) {
    SaveWorld world([](SaveWorld::Scene scene) {
        for (const char* name : {"Crate", "Barrel", "Torch", "Hidden", "Elsewhere"}) {
            const Ref<KS9Auto> saver = Place(scene, name)->gameObject()->AddComponent<KS9Auto>();
            saver->savePosition = saver->saveScale = saver->saveMesh = saver->saveBoxCollider = true;
            saver->saveInterval = 1;
            saver->saveOnDisable = saver->name() != "Torch";
            if (saver->name() == "Elsewhere") saver->saveFile = "other.sav";
        }
    });
    std::filesystem::create_directories(world.folder);
    const int watcher = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
    // Each save creates a file and renames it. Both are watched, since equal events in a row are reported as one.
    inotify_add_watch(watcher, world.folder.c_str(), IN_CREATE | IN_MOVED_TO);
    const auto countSaves = [&] {
        alignas(inotify_event) char events[4096];
        int count = 0;
        const ssize_t size = read(watcher, events, sizeof events);
        for (ssize_t at = 0; at < size;) {
            const auto& event = *reinterpret_cast<const inotify_event*>(events + at);
            count += (event.mask & IN_MOVED_TO) != 0;
            at += ssize_t(sizeof event + event.len);
        }
        return count;
    };

    GameObject::Find("Hidden")->SetActive(false);
    EXPECT_EQ(countSaves(), 1) << "an object saves when it is hidden";
    world.game->RunFrames(8, 0.2);
    EXPECT_EQ(countSaves(), 2) << "one save for each file";
    EXPECT_EQ(KS9::GetTags("auto.sav").Count(), 2 * 4);
    EXPECT_EQ(KS9::GetTags("other.sav").Count(), 2);
    const Ref<GameObject> blasted[] = {GameObject::Find("Crate"), GameObject::Find("Barrel")};
    for (const Ref<GameObject>& each : blasted) each->transform()->SetPosition({1, 2, 3});
    for (const Ref<GameObject>& each : blasted) each->SetActive(false);
    EXPECT_EQ(countSaves(), 1) << "the first takes the other along";
    world.game->LoadLevel("Second");
    EXPECT_EQ(countSaves(), 0) << "no object has changed since it was saved";
    close(watcher);
}

TEST(AutoSave, TheGameMaySaveOneObjectAlone) {
    SaveWorld world([](SaveWorld::Scene scene) {
        for (const char* name : {"Door", "Hero"})
            Place(scene, name)->gameObject()->AddComponent<KS9Auto>()->savePosition = true;
    });
    world.game->RunFrames();
    GameObject::Find("Hero")->GetComponent<KS9Auto>()->Save();
    EXPECT_THAT(ToTexts(KS9::GetTags("auto.sav")), ElementsAre("Hero_position"));
}

TEST(AutoSave, AHeroWhoIsNotSavedAtALevelsEndIsNotTakenAlongByACoin) {
    const char* kNames[] = {"Coin", "Hero", "Sleeper"};
    SaveWorld world([&](SaveWorld::Scene scene) {
        for (const char* name : kNames) {
            const Ref<KS9Auto> saver = Place(scene, name)->gameObject()->AddComponent<KS9Auto>();
            saver->savePosition = true;
            saver->saveOnDisable = saver->name() != "Hero";
        }
    });
    world.game->RunFrames();
    GameObject::Find("Sleeper")->GetComponent<KS9Auto>()->SetEnabled(false);
    for (const char* name : kNames) GameObject::Find(name)->transform()->SetPosition({0, -9, 0});
    world.game->LoadLevel("Second");
    world.game->LoadLevel("First");
    EXPECT_EQ(GameObject::Find("Coin")->transform()->position().y, -9);
    EXPECT_EQ(GameObject::Find("Hero")->transform()->position().y, 0) << "he would be back where he died";
    EXPECT_EQ(GameObject::Find("Sleeper")->transform()->position().y, 0) << "his saver was switched off before";
}

TEST(AutoSave, GoesOnAfterItsObjectWasHidden) {
    SaveWorld world([](SaveWorld::Scene scene) {
        const Ref<KS9Auto> saver = Place(scene, "Crate")->gameObject()->AddComponent<KS9Auto>();
        saver->savePosition = true;
        saver->saveInterval = 1;
    });
    const Ref<GameObject> crate = GameObject::Find("Crate");
    crate->SetActive(false);
    crate->SetActive(true);
    crate->transform()->SetPosition({1, 2, 3});
    world.game->RunFrames(10, 0.2);
    EXPECT_EQ(KS9::Load<Vector3>("auto.sav?tag=Crate_position").z, 3);
}

TEST(AutoSave, AWindowThatIsClosedBeforeItsStartKeepsItsSavedPlace) {
    SaveWorld world([](SaveWorld::Scene scene) {
        const Ref<KS9Auto> saver = Place(scene, "Window")->gameObject()->AddComponent<KS9Auto>();
        saver->savePosition = saver->loadOnStart = true;
        saver->loadOnEnable = false;
    });
    KS9::Save(Vector3(1, 2, 3), "auto.sav?tag=Window_position");
    const Ref<GameObject> window = GameObject::Find("Window");
    window->SetActive(false);
    window->SetActive(true);
    world.game->RunFrames();
    EXPECT_EQ(window->transform()->position().z, 3);
}

TEST(AutoSave, GoesOnWhenItsFileIsDamaged) {
    SaveWorld world([](SaveWorld::Scene scene) {
        Place(scene, "Crate")->gameObject()->AddComponent<KS9Auto>()->savePosition = true;
    });
    KS9::Save(7, "auto.sav?tag=sound");
    KS9::AppendRaw("damage", "auto.sav");
    const Bytes damaged = KS9::LoadRaw("auto.sav");
    GameObject::Find("Crate")->SetActive(false);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("kept as 'auto.sav.damaged'")));
    EXPECT_THAT(ToTexts(KS9::GetTags("auto.sav")), ElementsAre("Crate_position", "sound"));
    EXPECT_EQ(KS9::LoadRaw("auto.sav.damaged"), damaged);
}

TEST(AutoSave, RestoresAChildThatWakesBeforeItsParent) {
    SaveWorld world([](SaveWorld::Scene scene) {
        const Ref<Transform> tank = Place(scene, "Tank"), turret = Place(tank, "Turret", {0, 1, 0});
        for (const Ref<Transform>& each : {turret, tank})
            each->gameObject()->AddComponent<KS9Auto>()->savePosition = true;
    });
    GameObject::Find("Tank")->transform()->SetPosition({5, 0, 0});
    world.game->LoadLevel("Second");
    world.game->LoadLevel("First");
    EXPECT_EQ(GameObject::Find("Tank")->transform()->position(), Vector3(5, 0, 0));
    EXPECT_EQ(GameObject::Find("Turret")->transform()->position(), Vector3(5, 1, 0));
}

TEST_F(Saves, GoToAServerAndComeBack) {
    const WebServer server;
    const Ref<KS9Auto> runner = New<GameObject>()->AddComponent<KS9Auto>();
    const auto run = [&](const Coroutine& request) {
        runner->StartCoroutine(request);
        return RunUntil([&] { game->RunFrames(); }, [&] { return request.IsDone(); });
    };
    const auto connect = [&](const char* password) {
        return New<KS9Web>(server.URL("/saves?tag=fleet&encrypt=true&username=ann&webfile=harbour&webpass=") +
                           password);
    };

    ASSERT_TRUE(run(connect("abc")->Upload(Script::List<String>{"Ada", "Bea"})));
    const Ref<KS9Web> web = connect("abc");
    ASSERT_TRUE(run(web->DownloadFilenames()));
    EXPECT_THAT(ToTexts(web->GetFilenames()), ElementsAre("harbour"));
    ASSERT_TRUE(run(web->Download()));
    EXPECT_THAT(ToTexts(Array<String>{web->LoadList<String>("fleet")[1]}), ElementsAre("Bea"));
    web->SaveToFile("copy");

    ASSERT_TRUE(run(web->Delete()) && run(web->Download()));
    EXPECT_TRUE(web->isError && web->errorCode == "05");
    EXPECT_THROW(web->SaveToFile("copy"), InvalidOperationException);
    EXPECT_EQ(KS9::LoadList<String>("copy?tag=fleet").Count(), 2);

    ASSERT_TRUE(run(web->UploadRaw("<html>Please log in</html>")) && run(web->Download()));
    EXPECT_THROW(web->SaveToFile("copy"), InvalidOperationException);
    EXPECT_EQ(KS9::LoadList<String>("copy?tag=fleet").Count(), 2);
    web->SaveToFile("page");

    ASSERT_TRUE(run(web->UploadImage(New<Texture2D>(5, 3))) && run(web->Download()));
    EXPECT_EQ(web->LoadImage()->width(), 5);

    ASSERT_TRUE(run(web->Upload(Ref<Texture2D>())));
    EXPECT_TRUE(web->isError) << "what is null can't be saved";
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("What is null")));

    const Ref<KS9Web> stranger = connect("wrong"), lost = New<KS9Web>("http://127.0.0.1:1/saves");
    ASSERT_TRUE(run(stranger->UploadRaw("x")) && run(lost->Download()));
    EXPECT_TRUE(stranger->errorCode == "02" && lost->errorCode == "00" && lost->isDone);
}
