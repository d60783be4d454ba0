#include "Runtime/Bindings/GameCenter/GameCenterState.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Screen/Shell.h"
#include "ScriptApi/Social/GameCenterData.h"

using App::GameCenter;
using Achievements = std::vector<GameCenter::Achievement>;
using Descriptions = std::vector<GameCenter::AchievementDescription>;
using Script::String;
using UlmarEngine::GcAchievementData, UlmarEngine::GcAchievementDescriptionData;

namespace {
void ProcessDescriptions(const Descriptions& descriptions, const std::string& error) {
    constexpr const char* kFinish = "TriggerAchievementDescriptionCallback";
    if (!error.empty()) {
        PrintToConsole("Failed to load achievement descriptions %s\n", error.c_str());
        QueueGameCenterCallback("ClearAchievementDescriptions", {int32_t(0)});
        return QueueGameCenterCallback(kFinish);
    }
    CallGameCenterPlatform("ClearAchievementDescriptions", {int32_t(descriptions.size())});
    auto missingPictures = std::make_shared<size_t>(descriptions.size());
    for (int32_t i = 0; i < int32_t(descriptions.size()); ++i) {
        const GameCenter::AchievementDescription& from = descriptions[size_t(i)];
        const GcAchievementDescriptionData data = {.m_Identifier = from.id,
                                                   .m_Title = from.title,
                                                   .m_Image = nullptr,
                                                   .m_AchievedDescription = from.achievedText,
                                                   .m_UnachievedDescription = from.unachievedText,
                                                   .m_Hidden = from.isHidden,
                                                   .m_Points = from.maximumPoints};
        CallGameCenterPlatform("SetAchievementDescription", {data, i});
        GetGameCenter()->LoadAchievementPicture(
            from.id, OnMainThread([=](const GameCenter::Picture& picture, const std::string& failure) {
                if (failure.empty())
                    CallGameCenterPlatform("SetAchievementDescriptionImage", {MakeGameCenterPicture(picture), i});
                if (--*missingPictures == 0) QueueGameCenterCallback(kFinish);
            }));
    }
    if (descriptions.empty()) QueueGameCenterCallback(kFinish);
}

void Remember(const Achievements& achievements) {
    auto& known = GetGameCenterState()->achievements.emplace();
    for (const GameCenter::Achievement& achievement : achievements) known[achievement.id] = achievement;
}

void ProcessAchievements(const Achievements& achievements, const std::string& error) {
    Script::Array<GcAchievementData> result;
    if (error.empty()) {
        Remember(achievements);
        for (const GameCenter::Achievement& from : achievements) {
            PrintToConsole("Nr %d: %s - %d - %s\n", result.Count(), from.id.c_str(), from.isCompleted,
                           DescribeDate(from.lastReported).c_str());
            result.Add({.m_Identifier = from.id,
                        .m_PercentCompleted = from.percentComplete,
                        .m_Completed = from.isCompleted,
                        .m_Hidden = from.isHidden,
                        .m_LastReportedDate = FloatToInt(from.lastReported)});
        }
    } else
        PrintToConsole("Failed to load achievements %s\n", error.c_str());
    CallGameCenterPlatform("AchievementCallbackWrapper", {result});
}

/// Reports progress only when it is higher than before. After a failure the service's list is loaded again, so that
/// the game can repeat the report.
void ReportProgressWithCache(const std::string& id, double progress) {
    GameCenterState& state = *GetGameCenterState();
    const auto [entry, isNew] = state.achievements->try_emplace(id);
    GameCenter::Achievement& achievement = entry->second;
    if (!isNew && (achievement.percentComplete >= 100 || progress <= achievement.percentComplete))
        return QueueGameCenterCallback("ProgressCallbackWrapper", {false});
    achievement.id = id;
    achievement.showsBanner = state.showsCompletionBanner;
    achievement.percentComplete = progress;
    GetGameCenter()->ReportAchievement(achievement, OnMainThread([](const std::string& error) {
                                           if (!error.empty()) GetGameCenterState()->achievements.reset();
                                           QueueGameCenterCallback("ProgressCallbackWrapper", {error.empty()});
                                       }));
}

void ReportProgress(const String& id, double progress) {
    if (!GetGameCenter()) return;
    if (GetGameCenterState()->achievements) return ReportProgressWithCache(id.Utf8(), progress);
    GetGameCenter()->LoadAchievements(
        OnMainThread([id = id.Utf8(), progress](const Achievements& achievements, const std::string& error) {
            if (!error.empty()) return QueueGameCenterCallback("ProgressCallbackWrapper", {false});
            if (!GetGameCenterState()->achievements) Remember(achievements);
            ReportProgressWithCache(id, progress);
        }));
}

void ResetAchievements() {
    if (!GetGameCenter()) return;
    GetGameCenter()->ResetAchievements(OnMainThread([](const std::string& error) {
        if (error.empty()) GetGameCenterState()->achievements.reset(); // the known progress is out of date
        QueueGameCenterCallback("TriggerResetAchievementCallback", {error.empty()});
    }));
}
} // namespace

void BindGameCenterAchievementNatives(Script::NativeBinder& binder) {
    BindToPlatform(
        binder, "Internal_LoadAchievementDescriptions", +[] {
            if (GetGameCenter()) GetGameCenter()->LoadAchievementDescriptions(OnMainThread(ProcessDescriptions));
        });
    BindToPlatform(
        binder, "Internal_LoadAchievements", +[] {
            if (GetGameCenter()) GetGameCenter()->LoadAchievements(OnMainThread(ProcessAchievements));
        });
    BindToPlatform(binder, "Internal_ReportProgress", ReportProgress);
    BindToPlatform(binder, "Internal_ResetAllAchievements", ResetAchievements);
    BindToPlatform(
        binder, "Internal_ShowDefaultAchievementBanner",
        +[](bool show) { GetGameCenterState()->showsCompletionBanner = show; });
    BindToPlatform(
        binder, "Internal_ShowAchievementsUI", +[] {
            if (GetGameCenter() && GetAppRootViewController())
                GetGameCenter()->ShowAchievements(*GetAppRootViewController());
        });
}
