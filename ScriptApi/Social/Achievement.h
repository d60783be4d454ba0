/*
 * Holds achievements as plain values in two classes: one for what a player has reached, one for
 * the texts shown to everybody. Both implement an interface that callers use and derive from
 * ScriptObject. They don't contact the service; the fields are set by the constructor, and just a
 * few can be changed later.
 */
#pragma once
#include "ScriptApi/Social/SocialInterfaces.h"

namespace UlmarEngine::SocialPlatforms::Impl {

/// The local player's progress towards an achievement.
class Achievement : public ScriptObject, public IAchievement {
public:
    static void Describe(Description<Achievement>& type);
    // With no arguments this makes a blank achievement with the id "unknown" and no progress, to
    // be given its id and percentage through the setters.
    explicit Achievement(String id = "unknown", double percentCompleted = 0, bool completed = false,
                         bool hidden = false, DateTime lastReportedDate = DateTime::MinValue());

    String id() const override { return m_ID; }
    void SetId(const String& id) override { m_ID = id; }
    double percentCompleted() const override { return m_PercentCompleted; }
    // Stores the number as it is. completed() doesn't follow from it: after
    // SetPercentCompleted(100) it still returns what the constructor was given.
    void SetPercentCompleted(double percent) override { m_PercentCompleted = percent; }
    bool completed() const override { return m_Completed; }
    bool hidden() const override { return m_Hidden; }
    DateTime lastReportedDate() const override { return m_LastReportedDate; }
    String ToString() const override;

private:
    String m_ID;
    double m_PercentCompleted;
    bool m_Completed, m_Hidden;
    DateTime m_LastReportedDate;
};

/// The texts and points of an achievement, which are the same for all players.
class AchievementDescription : public ScriptObject, public IAchievementDescription {
public:
    static void Describe(Description<AchievementDescription>& type);
    AchievementDescription(String id, String title, Ref<Texture2D> image, String achievedDescription,
                           String unachievedDescription, bool hidden, int32_t points);

    String id() const override { return m_ID; }
    void SetId(const String& id) override { m_ID = id; }
    String title() const override { return m_Title; }
    String achievedDescription() const override { return m_AchievedDescription; }
    String unachievedDescription() const override { return m_UnachievedDescription; }
    bool hidden() const override { return m_Hidden; }
    int32_t points() const override { return m_Points; }
    Ref<Texture2D> image() const { return m_Image; }
    // Separate from the constructor because a picture can arrive after the texts.
    void SetImage(const Ref<Texture2D>& image) { m_Image = image; }
    String ToString() const override;

private:
    String m_ID, m_Title;
    // Replaced by SetImage; the title, texts, points and hidden flag stay as constructed.
    Ref<Texture2D> m_Image;
    String m_AchievedDescription, m_UnachievedDescription;
    bool m_Hidden;
    int32_t m_Points;
};

} // namespace UlmarEngine::SocialPlatforms::Impl
