#include "Samples/Levels/Harbour/Harbour.h"
#include "Samples/Workshop/Props.h"

static void MakeHarbour(const Ref<Transform>& scene, const Weather& weather) {
    SetWeather(scene, weather);
    PlaceCamera(scene, {0, 4, -12}, {0, 2, 0});
    PlaceBox(scene, "Quay", {0, 0, 0}, {12, 1, 8}, MakePaint(Rgb(0xD9C7A5)));
    PlaceCylinder(scene, "Lighthouse", {0, 2.5f, 0}, 0.6f, 4, MakePaint(Rgb(0xD9483B)));
}

void MakeDay(const Ref<Transform>& scene) {
    SetFields(GetManager("PlayerSettings"), {{"productName", "Harbour"}});
    SetFields(GetManager("QualitySettings"), {{"m_CurrentQuality", 4}}); // "Beautiful"
    MakeHarbour(scene, kAfternoon);
}

void MakeNight(const Ref<Transform>& scene) { MakeHarbour(scene, kMoonlight); }
