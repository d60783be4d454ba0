#include "Runtime/Modules/ILightmaps.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Component.h"
#include "Runtime/Objects/GameManager.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Player/Game.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
class LightmapSettings : public LevelGameManager {
    ENGINE_CLASS(LightmapSettings, LevelGameManager, 157)
public:
    int mode = 0, count = 0;
};
template <class Kind> void LightmapSettings::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(mode, "mode");
    transfer.Transfer(count, "count");
}
IMPLEMENT_TRANSFER(LightmapSettings)

class Renderer : public Component {
    ENGINE_CLASS(Renderer, Component, 25)
public:
    int lightmap = 0;
};
template <class Kind> void Renderer::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(lightmap, "lightmap");
}
IMPLEMENT_TRANSFER(Renderer)

struct FakeLightmaps final : ILightmaps {
    FakeLightmaps() { SetILightmaps(this); }
    ~FakeLightmaps() override { SetILightmaps(nullptr); }
    static LightmapSettings& Of(Object& settings) { return static_cast<LightmapSettings&>(settings); }
    int GetMode(Object& settings) override { return Of(settings).mode; }
    int GetCount(Object& settings) override { return Of(settings).count; }
    void Append(Object& settings, Object& loaded) override { Of(settings).count += Of(loaded).count; }
    void ShiftLightmapIndex(Object& renderer, int offset) override {
        static_cast<Renderer&>(renderer).lightmap += offset;
    }
};

void MakeLightmapped(int mode, int count) {
    if (!GetManagerInSlot(ManagerSlot::LightmapSettings))
        SetManagerInSlot(ManagerSlot::LightmapSettings, CreateObject<LightmapSettings>());
    auto& settings = *GetManagerInSlot<LightmapSettings>(ManagerSlot::LightmapSettings);
    settings.mode = mode, settings.count = count;
    GameObject::Create("wall")->AddComponent<Renderer>()->lightmap = 1;
}
} // namespace

TEST(Lightmaps, AnAddedLevelBringsItsOwn) {
    auto& areas = GetPlayerAreas();
    const size_t areaCount = areas.size();
    areas.push_back([] { ClassRegistry::AddClass<LightmapSettings>(), ClassRegistry::AddClass<Renderer>(); });
    {
        FakeLightmaps lightmaps;
        PlayedGame game({[] { MakeLightmapped(0, 3); },
                         [] {
                             DestroyLevelManagers();
                             MakeLightmapped(2, 2);
                         }});
        game.LoadLevel("Scene1", true);
        EXPECT_EQ(GetManagerInSlot<LightmapSettings>(ManagerSlot::LightmapSettings)->count, 5);
        std::vector<int> indices;
        for (Renderer* renderer : FindObjectsOfClass<Renderer>(true)) indices.push_back(renderer->lightmap);
        EXPECT_THAT(indices, testing::UnorderedElementsAre(1, 4));
        EXPECT_EQ(FindObjectsOfClass<LightmapSettings>().size(), 1u);
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Current: Single Lightmaps. Loaded: Directional Lightmaps. "
                                                         "Will use: Single Lightmaps.")));
    }
    areas.resize(areaCount);
}
