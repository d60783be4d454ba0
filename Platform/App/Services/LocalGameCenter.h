#pragma once
#include "Platform/App/Property.h"
#include "Platform/App/Services/GameCenter.h"
#include <functional>

namespace App {
/// The service of a machine that has no other: one player without friends, whose achievements and best scores are kept
/// in a file. The bundle's Info.plist describes the achievements, in an array "Ulmar_Achievements" of dictionaries with
/// the keys id, title, achieved, unachieved, hidden and points.
class LocalGameCenter : public GameCenter {
public:
    explicit LocalGameCenter(std::string path) : m_Path(std::move(path)) {} // an empty path stores nothing

    void Authenticate(Done done) override;
    bool IsAuthenticated() override { return m_IsAuthenticated; }
    Player GetLocalPlayer() override { return {"Player", "local"}; }
    bool IsUnderage() override { return false; }
    void LoadFriends(Answer<std::vector<std::string>> answer) override { answer({}, ""); }
    void LoadPlayers(const std::vector<std::string>& ids, Answer<std::vector<Player>> answer) override;
    void LoadPhoto(const std::string&, Answer<Picture> answer) override { answer({}, "There is no photo."); }

    void LoadAchievements(Answer<std::vector<Achievement>> answer) override { answer(GetAchievements(), ""); }
    void LoadAchievementDescriptions(Answer<std::vector<AchievementDescription>> answer) override;
    void LoadAchievementPicture(const std::string& id, Answer<Picture> answer) override { LoadPhoto(id, answer); }
    void ReportAchievement(const Achievement& achievement, Done done) override;
    void ResetAchievements(Done done) override;

    void ReportScore(const std::string& category, int64_t value, Done done) override;
    void LoadScores(const ScoreRequest& request, Answer<Leaderboard> answer) override;

    void ShowAchievements(ViewController& over) override;
    void ShowLeaderboard(ViewController& over, const std::string& category, int timeScope) override;

private:
    std::vector<Achievement> GetAchievements() const;
    std::optional<Score> FindBestScore(const std::string& category, int timeScope);
    bool Load(); // false if the file is damaged; the values in memory then stay
    /// Reads the file again, applies the change, and writes the file. Returns an error, or an empty text.
    std::string Change(const std::function<void()>& change);

    const std::string m_Path;
    bool m_IsAuthenticated = false;
    Property::Dictionary m_Achievements; // by identifier: a record with value and date
    Property::Dictionary m_Scores;       // by category: the best record, the best since that one, and so on
};
} // namespace App
