#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace App {
class ViewController;

/// A service for players, achievements and leaderboards. A game that brings one installs it. Answers may come on any
/// thread; an empty error means success.
class GameCenter {
public:
    virtual ~GameCenter() {
        if (installed == this) installed = nullptr;
    }
    static inline GameCenter* installed = nullptr;

    using Picture = std::vector<uint8_t>; // a PNG file
    template <class T> using Answer = std::function<void(const T& result, const std::string& error)>;
    using Done = std::function<void(const std::string& error)>;

    struct Player {
        std::string alias, id;
    };
    virtual void Authenticate(Done done) = 0;
    virtual bool IsAuthenticated() = 0; // true if there is a local player
    virtual Player GetLocalPlayer() = 0;
    virtual bool IsUnderage() = 0;
    virtual void LoadFriends(Answer<std::vector<std::string>> answer) = 0; // their identifiers
    virtual void LoadPlayers(const std::vector<std::string>& ids, Answer<std::vector<Player>> answer) = 0;
    virtual void LoadPhoto(const std::string& playerID, Answer<Picture> answer) = 0;

    struct Achievement {
        std::string id;
        double percentComplete = 0;
        bool isCompleted = false, isHidden = false;
        double lastReported = 0; // seconds since 1970
        bool showsBanner = false;
    };
    struct AchievementDescription {
        std::string id, title, achievedText, unachievedText;
        bool isHidden = false;
        int maximumPoints = 0;
    };
    virtual void LoadAchievements(Answer<std::vector<Achievement>> answer) = 0;
    virtual void LoadAchievementDescriptions(Answer<std::vector<AchievementDescription>> answer) = 0;
    virtual void LoadAchievementPicture(const std::string& id, Answer<Picture> answer) = 0;
    virtual void ReportAchievement(const Achievement& achievement, Done done) = 0;
    virtual void ResetAchievements(Done done) = 0;

    struct Score {
        std::string category;
        int64_t value = 0;
        double date = 0; // seconds since 1970
        std::string formattedValue, playerID;
        int rank = 0;
    };
    enum TimeScope : int { kToday, kThisWeek, kAllTime };
    enum PlayerScope : int { kEveryone, kFriends };
    struct ScoreRequest {
        std::string category;
        std::vector<std::string> playerIDs; // empty for everyone
        int timeScope = kAllTime;
        int playerScope = kEveryone;
        int from = 1, count = 1; // ranks
    };
    struct Leaderboard {
        std::string title;
        std::vector<Score> scores;
        std::optional<Score> localPlayerScore;
        uint32_t maxRange = 0; // number of entries
    };
    virtual void ReportScore(const std::string& category, int64_t value, Done done) = 0;
    virtual void LoadScores(const ScoreRequest& request, Answer<Leaderboard> answer) = 0;

    // Show the service's own screens over the controller's.
    virtual void ShowAchievements(ViewController& over) = 0;
    virtual void ShowLeaderboard(ViewController& over, const std::string& category, int timeScope) = 0; // "" for all
};
} // namespace App
