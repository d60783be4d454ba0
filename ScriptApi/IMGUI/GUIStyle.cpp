/*
 * Gives scripts a handle on a style that lives in the engine: apart from cached views and asset
 * references, values are read and written through native calls that get m_Ptr. The constructor
 * makes the engine's object and the destructor frees it. States and edges are handed out as view
 * objects, made on first request and then kept, which point into that same engine object. A view
 * that a script still holds when the style dies must be detached before the engine's object goes,
 * so the order of steps in the destructor matters.
 */
#include "ScriptApi/IMGUI/GUIStyle.h"
#include "ScriptApi/IMGUI/GUISkin.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {
namespace {
template <class T> using GUIStyleGetter = Native<T(const void* style)>;
template <class T> using GUIStyleSetter = Native<void(void* style, T value)>;

Native<void*()> initGUIStyle{"UlmarEngine.GUIStyle::Init"};
Native<void(void* style)> cleanupGUIStyle{"UlmarEngine.GUIStyle::Cleanup"};
Native<void(const Ref<Font>&)> setDefaultFont{"UlmarEngine.GUIStyle::SetDefaultFont"};
// This and the next native return pointers into the style's own object, so a view built on one
// can't use it after cleanupGUIStyle.
Native<void*(void* style, int32_t index)> getStyleStatePtr{"UlmarEngine.GUIStyle::GetStyleStatePtr"};
Native<void*(void* style, int32_t index)> getRectOffsetPtr{"UlmarEngine.GUIStyle::GetRectOffsetPtr"};
Native<void(void* style, int32_t index, const void* offset)> assignRectOffset{"UlmarEngine.GUIStyle::AssignRectOffset"};

GUIStyleGetter<String> getName{"UlmarEngine.GUIStyle::get_name"};
GUIStyleSetter<const String&> setName{"UlmarEngine.GUIStyle::set_name"};
GUIStyleGetter<Ref<Font>> getFont{"UlmarEngine.GUIStyle::GetFontInternal"};
GUIStyleGetter<ImagePosition> getImagePosition{"UlmarEngine.GUIStyle::get_imagePosition"};
GUIStyleSetter<TextAnchor> setAlignment{"UlmarEngine.GUIStyle::set_alignment"};
GUIStyleGetter<bool> getWordWrap{"UlmarEngine.GUIStyle::get_wordWrap"};
GUIStyleSetter<bool> setWordWrap{"UlmarEngine.GUIStyle::set_wordWrap"};
GUIStyleSetter<const Vector2&> setContentOffset{"UlmarEngine.GUIStyle::INTERNAL_set_contentOffset"};
GUIStyleSetter<int32_t> setFontSize{"UlmarEngine.GUIStyle::set_fontSize"};
GUIStyleSetter<FontStyle> setFontStyle{"UlmarEngine.GUIStyle::set_fontStyle"};
GUIStyleGetter<GUIStyle::TextLook> getTextLook{"UlmarEngine.GUIStyle::GetTextLook"};
GUIStyleSetter<const GUIStyle::TextLook&> setTextLook{"UlmarEngine.GUIStyle::SetTextLook"};
GUIStyleGetter<float> getLineHeight{"UlmarEngine.GUIStyle::Internal_GetLineHeight"};
GUIStyleGetter<float> getFixedWidth{"UlmarEngine.GUIStyle::get_fixedWidth"};
GUIStyleGetter<float> getFixedHeight{"UlmarEngine.GUIStyle::get_fixedHeight"};
GUIStyleSetter<float> setFixedHeight{"UlmarEngine.GUIStyle::set_fixedHeight"};
GUIStyleGetter<bool> getStretchWidth{"UlmarEngine.GUIStyle::get_stretchWidth"};
GUIStyleSetter<bool> setStretchWidth{"UlmarEngine.GUIStyle::set_stretchWidth"};
GUIStyleGetter<bool> getStretchHeight{"UlmarEngine.GUIStyle::get_stretchHeight"};
GUIStyleSetter<bool> setStretchHeight{"UlmarEngine.GUIStyle::set_stretchHeight"};

Native<void(const void* style, const Rect&, const GUIContent*, bool isHover, bool isActive, bool on, bool hasFocus)>
    drawWithFlags{"UlmarEngine.GUIStyle::Internal_Draw"};
Native<void(const void* style, const Rect&, const GUIContent*, int32_t controlID, bool on)> drawControl{
    "UlmarEngine.GUIStyle::INTERNAL_CALL_Internal_Draw2"};
Native<Vector2(const void* style, const GUIContent*)> calcSize{"UlmarEngine.GUIStyle::Internal_CalcSize"};
Native<float(const void* style, const GUIContent*, float width)> calcHeight{
    "UlmarEngine.GUIStyle::Internal_CalcHeight"};
Native<void(const void* style, const GUIContent*, float& min, float& max)> calcMinMaxWidth{
    "UlmarEngine.GUIStyle::Internal_CalcMinMaxWidth"};
Native<Vector2(const void* style, const Rect&, const GUIContent*, int32_t index)> getCursorPixelPosition{
    "UlmarEngine.GUIStyle::INTERNAL_CALL_Internal_GetCursorPixelPosition"};

// Lets the measuring calls pass a null content on as a null pointer, since only a set reference is
// dereferenced.
const GUIContent* OrNull(const Ref<GUIContent>& content) { return content ? &*content : nullptr; }
} // namespace

void GUIStyle::Describe(Description<GUIStyle>& type) {
    type.Class<ScriptObject>("UlmarEngine.GUIStyle");
    type.Field("m_Ptr", &GUIStyle::m_Ptr);
    // After a reset none() makes a new object. A reference kept from before no longer equals it,
    // which matters because controls recognise it by identity.
    type.ResetStatics([] { s_None = nullptr; });
}

// The engine's object belongs to this one alone. Copying is deleted in the class, as two copies
// would free the same pointer twice.
GUIStyle::GUIStyle() : m_Ptr(initGUIStyle()) {}
GUIStyle::~GUIStyle() {
    // The style's own array accounts for one reference. If a script kept the result of normal(),
    // the count is 2 and the view is detached; at 1 nobody else can reach it, and it goes with the
    // array.
    auto isHeldElsewhere = [](const AnyRef& view) { return view && view.Record()->CountReferences() > 1; };
    for (const Ref<GUIStyleState>& state : m_States)
        if (isHeldElsewhere(state)) state->LeaveSourceStyle();
    for (const Ref<RectOffset>& offset : m_Offsets)
        if (isHeldElsewhere(offset)) offset->LeaveSourceStyle();
    // Has to come last: LeaveSourceStyle still reads from the object that this frees. The arrays
    // are destroyed after this body, and a state that wasn't detached leaves the freed pointer
    // alone because its m_SourceStyle is still set.
    cleanupGUIStyle(m_Ptr);
}

const Ref<GUIStyle>& GUIStyle::none() {
    // One object is shared by all callers, so a change made to it shows wherever none() is used.
    if (!s_None) s_None = New<GUIStyle>();
    return s_None;
}
Ref<GUIStyle> GUIStyle::FromName(const String& name) {
    if (GUISkin::current()) return GUISkin::current()->GetStyle(name);
    Debug::LogError(Format("The style '{0}' can't be looked up: no skin is current. Ask for it inside OnGUI.", name));
    return GUISkin::error();
}
void GUIStyle::SetDefaultFont(const Ref<Font>& font) { setDefaultFont(font); }

// The index is the position in the header's list, 0 for normal() up to 7 for onFocused(), and
// isn't checked. The engine is asked for the pointer only once per state; later calls return the
// same view. Passing *this marks the view as borrowed, so that it doesn't free what the style
// owns.
const Ref<GUIStyleState>& GUIStyle::GetState(int index) {
    if (!m_States[index]) m_States[index] = New<GUIStyleState>(*this, getStyleStatePtr(m_Ptr, index));
    return m_States[index];
}
// Works like GetState. The order of OffsetIndex is also the engine's index: border 0, margin 1,
// padding 2.
const Ref<RectOffset>& GUIStyle::GetOffset(OffsetIndex index) {
    if (!m_Offsets[index]) m_Offsets[index] = New<RectOffset>(*this, getRectOffsetPtr(m_Ptr, index));
    return m_Offsets[index];
}
// Leaves m_Offsets as it is, so a view that margin() gave out earlier stays attached to this
// style. The argument must not be null, as its pointer is read here.
void GUIStyle::SetMargin(const Ref<RectOffset>& margin) { assignRectOffset(m_Ptr, kMargin, margin->m_Ptr); }

void GUIStyle::CreateObjectReferences() {
    m_FontInternal = getFont(m_Ptr);
    // Fills all eight slots, since GetState makes the views that don't exist yet. Those read their
    // background in the constructor already; the extra refresh is for views made earlier, whose
    // reference may be older than the stored value.
    for (int index = 0; index < kStateCount; ++index) GetState(index)->RefreshAssetReference();
}

String GUIStyle::name() const { return getName(m_Ptr); }
void GUIStyle::SetName(const String& name) { setName(m_Ptr, name); }
ImagePosition GUIStyle::imagePosition() const { return getImagePosition(m_Ptr); }
void GUIStyle::SetAlignment(TextAnchor alignment) { setAlignment(m_Ptr, alignment); }
bool GUIStyle::wordWrap() const { return getWordWrap(m_Ptr); }
void GUIStyle::SetWordWrap(bool wrap) { setWordWrap(m_Ptr, wrap); }
void GUIStyle::SetContentOffset(const Vector2& offset) { setContentOffset(m_Ptr, offset); }
void GUIStyle::SetFontSize(int32_t size) { setFontSize(m_Ptr, size); }
void GUIStyle::SetFontStyle(FontStyle style) { setFontStyle(m_Ptr, style); }
GUIStyle::TextLook GUIStyle::textLook() const { return getTextLook(m_Ptr); }
void GUIStyle::SetTextLook(const TextLook& look) { setTextLook(m_Ptr, look); }
// Gives whole pixels, so 15.3 becomes 15.
float GUIStyle::lineHeight() const { return Mathf::Round(getLineHeight(m_Ptr)); }
float GUIStyle::fixedWidth() const { return getFixedWidth(m_Ptr); }
float GUIStyle::fixedHeight() const { return getFixedHeight(m_Ptr); }
void GUIStyle::SetFixedHeight(float height) { setFixedHeight(m_Ptr, height); }
bool GUIStyle::stretchWidth() const { return getStretchWidth(m_Ptr); }
void GUIStyle::SetStretchWidth(bool stretch) { setStretchWidth(m_Ptr, stretch); }
bool GUIStyle::stretchHeight() const { return getStretchHeight(m_Ptr); }
void GUIStyle::SetStretchHeight(bool stretch) { setStretchHeight(m_Ptr, stretch); }
// True only if all three conditions hold: no fixed height, wrapping on, and text to wrap. A style
// with a fixed height of 20 keeps that height at any width, and one that shows only the image has
// no lines to break.
bool GUIStyle::isHeightDependantOnWidth() const {
    return fixedHeight() == 0 && wordWrap() && imagePosition() != ImagePosition::ImageOnly;
}

void GUIStyle::Draw(const Rect& position, bool isHover, bool isActive, bool on, bool hasKeyboardFocus) const {
    drawWithFlags(m_Ptr, position, &*GUIContent::none(), isHover, isActive, on, hasKeyboardFocus);
}
// Unlike the measuring methods, this one refuses a null content: it logs an error and draws
// nothing, not even the background.
void GUIStyle::Draw(const Rect& position, const Ref<GUIContent>& content, int32_t controlID, bool on) const {
    if (content)
        drawControl(m_Ptr, position, &*content, controlID, on);
    else
        Debug::LogError("A style can't draw a content that is null. Use GUIContent::none().");
}

Vector2 GUIStyle::CalcSize(const Ref<GUIContent>& content) const { return calcSize(m_Ptr, OrNull(content)); }
float GUIStyle::CalcHeight(const Ref<GUIContent>& content, float width) const {
    return calcHeight(m_Ptr, OrNull(content), width);
}
// For callers that have a plain content and no counted reference to it. Its address is never null,
// so OrNull isn't needed.
float GUIStyle::CalcHeight(const GUIContent& content, float width) const { return calcHeight(m_Ptr, &content, width); }
void GUIStyle::CalcMinMaxWidth(const Ref<GUIContent>& content, float& minWidth, float& maxWidth) const {
    calcMinMaxWidth(m_Ptr, OrNull(content), minWidth, maxWidth);
}
void GUIStyle::CalcMinMaxWidth(const GUIContent& content, float& minWidth, float& maxWidth) const {
    calcMinMaxWidth(m_Ptr, &content, minWidth, maxWidth);
}
Vector2 GUIStyle::GetCursorPixelPosition(const Rect& position, const Ref<GUIContent>& content,
                                         int32_t cursorIndex) const {
    return getCursorPixelPosition(m_Ptr, position, OrNull(content), cursorIndex);
}

String GUIStyle::ToString() const { return Format("GUIStyle '{0}'", name()); }

} // namespace UlmarEngine
