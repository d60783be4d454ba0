/*
 * Names the two achievement classes for the script system, fills them from their constructors and
 * prints them as one line of fields. Progress and description are separate objects that share
 * nothing but the id, by which a caller can match them.
 */
#include "ScriptApi/Social/Achievement.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine::SocialPlatforms::Impl {

void Achievement::Describe(Description<Achievement>& type) {
    type.Class<ScriptObject>("UlmarEngine.SocialPlatforms.Impl.Achievement");
}
void AchievementDescription::Describe(Description<AchievementDescription>& type) {
    type.Class<ScriptObject>("UlmarEngine.SocialPlatforms.Impl.AchievementDescription");
}

Achievement::Achievement(String id, double percentCompleted, bool completed, bool hidden, DateTime lastReportedDate)
    : m_ID(std::move(id)),
      m_PercentCompleted(percentCompleted),
      m_Completed(completed),
      m_Hidden(hidden),
      m_LastReportedDate(lastReportedDate) {}

// The order is that of the constructor's parameters, separated by " - ".
String Achievement::ToString() const {
    return Format("{0} - {1} - {2} - {3} - {4}", m_ID, m_PercentCompleted, m_Completed, m_Hidden, m_LastReportedDate);
}

AchievementDescription::AchievementDescription(String id, String title, Ref<Texture2D> image,
                                               String achievedDescription, String unachievedDescription, bool hidden,
                                               int32_t points)
    : m_ID(std::move(id)),
      m_Title(std::move(title)),
      m_Image(std::move(image)),
      m_AchievedDescription(std::move(achievedDescription)),
      m_UnachievedDescription(std::move(unachievedDescription)),
      m_Hidden(hidden),
      m_Points(points) {}

// Leaves the picture out, and puts the points before the hidden flag, the reverse of the
// constructor's order.
String AchievementDescription::ToString() const {
    return Format("{0} - {1} - {2} - {3} - {4} - {5}", m_ID, m_Title, m_AchievedDescription, m_UnachievedDescription,
                  m_Points, m_Hidden);
}

} // namespace UlmarEngine::SocialPlatforms::Impl
