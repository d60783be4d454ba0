/*
 * Registers the ray's two vectors and prints them; the direction appears as stored, after
 * normalising, not as passed in.
 */
#include "ScriptApi/Math/Ray.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {

void Ray::Describe(Description<Ray>& type) {
    type.Struct("UlmarEngine.Ray");
    type.Field("m_Origin", &Ray::m_Origin);
    type.Field("m_Direction", &Ray::m_Direction);
}

String Ray::ToString() const { return Format("(origin: {0}, direction: {1})", m_Origin, m_Direction); }

} // namespace UlmarEngine
