/*
 * Keeps one player's achievements and scores in memory, as records with a value and a date, and
 * stores them in a property file. Authenticate loads the file and thereby permits reports; a
 * report or reset hands its change to Change, which loads again, applies it and writes. Queries
 * for achievements and scores read memory alone, so they see another process's reports only after
 * the next load. Answers come before the call returns.
 */
#include "Platform/App/Services/LocalGameCenter.h"
#include "Platform/App/Application.h"
#include "Platform/App/Services/Alert.h"
#include "Platform/App/Services/Notice.h"
#include "Platform/App/System/MoveAside.h"
#include "Platform/App/System/ReplaceFile.h"
#include <algorithm>
#include <ctime>
#include <filesystem>

namespace App {
constexpr double kComplete = 100; // percent
constexpr const char* kNotAuthenticated = "The local player is not authenticated.";

// A missing value, or one of another type, counts as empty: 0 for a number, no entries for a list.
template <class T> static T GetOrEmpty(const Property& property) { return property.As<T>() ? *property.As<T>() : T(); }

static Property MakeRecord(Property value) {
    return {Property::Dictionary{{"value", std::move(value)}, {"date", {int64_t(std::time(nullptr))}}}};
}

bool LocalGameCenter::Load() {
    std::error_code ignored;
    const Property stored = ReadProperties(m_Path);
    // Reading nothing is no damage while there is no file, as before the first report. The values
    // in memory stay then too.
    if (stored.IsNone()) return !std::filesystem::exists(m_Path, ignored);
    m_Achievements = GetOrEmpty<Property::Dictionary>(stored["achievements"]);
    m_Scores = GetOrEmpty<Property::Dictionary>(stored["scores"]);
    return true;
}

void LocalGameCenter::Authenticate(Done done) {
    if (!Load()) {
        const std::string aside = MoveAside(m_Path); // so that the next attempt begins anew
        return done(m_Path + " is damaged" + (aside.empty() ? "." : ", and kept as " + aside + "."));
    }
    // Change refuses reports until this has happened once. Nothing resets it, so a later failure
    // leaves the player authenticated.
    m_IsAuthenticated = true;
    done("");
}

std::string LocalGameCenter::Change(const std::function<void()>& change) {
    if (!m_IsAuthenticated) return kNotAuthenticated;
    if (m_Path.empty()) {
        change();
        return "";
    }
    const FileLock lock(m_Path); // another process of the game may write the file too
    // Reading again under the lock takes in what another process wrote meanwhile, which the write
    // below would otherwise undo.
    if (!Load()) return m_Path + " is damaged.";
    // While no file exists, Load keeps the values in memory. Without this copy, a completion whose
    // write failed would count as already complete when reported again, and bring no notice.
    const auto before = std::pair(m_Achievements, m_Scores);
    change();
    const Property all = {Property::Dictionary{{"achievements", {m_Achievements}}, {"scores", {m_Scores}}}};
    if (WriteProperties(all, m_Path)) return "";
    std::tie(m_Achievements, m_Scores) = before; // so that the game can report them again
    return m_Path + " could not be written.";
}

void LocalGameCenter::LoadPlayers(const std::vector<std::string>& ids, Answer<std::vector<Player>> answer) {
    // Gives one copy of the local player for each matching identifier, so "local", "x", "local"
    // yields two. Others are left out without an error.
    answer(std::vector(size_t(std::ranges::count(ids, GetLocalPlayer().id)), GetLocalPlayer()), "");
}

// ---- achievements

std::vector<GameCenter::Achievement> LocalGameCenter::GetAchievements() const {
    std::vector<Achievement> achievements;
    for (const auto& [id, record] : m_Achievements) {
        const auto percent = GetOrEmpty<double>(record["value"]);
        achievements.push_back({id, percent, percent >= kComplete, false, double(record["date"].ToInt())});
    }
    return achievements;
}

void LocalGameCenter::LoadAchievementDescriptions(Answer<std::vector<AchievementDescription>> answer) {
    std::vector<AchievementDescription> descriptions;
    for (const Property& each : GetOrEmpty<Property::Array>(GetBundleInfo()["Ulmar_Achievements"]))
        descriptions.push_back({each["id"].ToText(), each["title"].ToText(), each["achieved"].ToText(),
                                each["unachieved"].ToText(), each["hidden"].ToBool(), int(each["points"].ToInt())});
    answer(descriptions, "");
}

static std::string FindTitle(const std::string& id) {
    for (const Property& each : GetOrEmpty<Property::Array>(GetBundleInfo()["Ulmar_Achievements"]))
        if (each["id"].ToText() == id && !each["title"].ToText().empty()) return each["title"].ToText();
    return id;
}

void LocalGameCenter::ReportAchievement(const Achievement& achievement, Done done) {
    // Limits the value to 0 to 100; NaN fails the comparison and becomes 0.
    const double percent = achievement.percentComplete > 0 ? std::min(achievement.percentComplete, kComplete) : 0;
    bool isNewlyCompleted = false;
    const std::string error = Change([&] {
        Property& record = m_Achievements[achievement.id];
        const auto before = GetOrEmpty<double>(record["value"]);
        isNewlyCompleted = before < kComplete && percent >= kComplete;
        // Progress does not fall: after 60, a report of 40 keeps 60 but renews the date.
        record = MakeRecord({std::max(percent, before)});
    });
    if (error.empty() && isNewlyCompleted && achievement.showsBanner)
        ShowNotice(FindTitle(achievement.id), "Achievement completed");
    done(error);
}

void LocalGameCenter::ResetAchievements(Done done) {
    done(Change([&] { m_Achievements.clear(); }));
}

void LocalGameCenter::ShowAchievements(ViewController&) {
    std::vector<std::string> lines;
    for (const Achievement& each : GetAchievements()) {
        // Rounded down, so that 99.9 shows as 99% and 100% means completed.
        const int percent = int(std::clamp(each.percentComplete, 0.0, kComplete));
        lines.push_back(FindTitle(each.id) + ": " + std::to_string(percent) + "%");
    }
    ShowListInAlerts("Achievements", lines);
}

// ---- scores

void LocalGameCenter::ReportScore(const std::string& category, int64_t value, Done done) {
    done(Change([&] {
        auto records = GetOrEmpty<Property::Array>(m_Scores[category]);
        // Records stay in the order they came, with falling values. If 90, 70 and 40 are stored, a
        // new 70 removes the older 70 and the 40. A score below the best is kept, since it may be
        // the best of a shorter time.
        std::erase_if(records, [=](const Property& older) { return older["value"].ToInt() <= value; });
        records.push_back(MakeRecord({value}));
        m_Scores[category] = {std::move(records)};
    }));
}

std::optional<GameCenter::Score> LocalGameCenter::FindBestScore(const std::string& category, int timeScope) {
    constexpr int64_t kDay = 24 * 3600, kScopeSeconds[] = {kDay, 7 * kDay, INT32_MAX}; // by TimeScope
    // Counts back from now: kToday means the last 24 hours, not the calendar day, and kAllTime
    // about 68 years. The clamp keeps the index within the table.
    const int64_t since = std::time(nullptr) - kScopeSeconds[std::clamp<int>(timeScope, kToday, kAllTime)];
    const auto records = m_Scores.find(category);
    if (records == m_Scores.end()) return std::nullopt;
    for (const Property& record : GetOrEmpty<Property::Array>(records->second)) {
        const int64_t value = record["value"].ToInt(), date = record["date"].ToInt();
        // Values fall along the list, so the first record that is recent enough is the best of its
        // time.
        if (date >= since) return Score{category, value, double(date), std::to_string(value), GetLocalPlayer().id, 1};
    }
    return std::nullopt;
}

void LocalGameCenter::LoadScores(const ScoreRequest& request, Answer<Leaderboard> answer) {
    Leaderboard board = {request.category, {}, FindBestScore(request.category, request.timeScope)};
    board.maxRange = board.localPlayerScore.has_value();
    // The player is the sole entry, at rank 1, so ranks from 2 on give no scores. If identifiers
    // are given, the ranks are not consulted. localPlayerScore is filled in either way.
    const bool isWanted = request.playerIDs.empty() ? request.from <= 1 && request.count > 0
                                                    : std::ranges::count(request.playerIDs, GetLocalPlayer().id) > 0;
    if (board.localPlayerScore && isWanted) board.scores = {*board.localPlayerScore};
    answer(board, "");
}

void LocalGameCenter::ShowLeaderboard(ViewController&, const std::string& category, int timeScope) {
    std::vector<std::string> lines;
    for (const auto& [name, records] : m_Scores)
        if (const auto best = FindBestScore(name, timeScope); best && (category.empty() || category == name))
            lines.push_back(name + ": " + best->formattedValue);
    ShowListInAlerts("Leaderboards", lines);
}
} // namespace App
