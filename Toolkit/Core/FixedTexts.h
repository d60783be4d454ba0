#pragma once
#include <string_view>

/// The texts that the toolkit's classes, its shaders and a game's stored data have to agree on. Changing one breaks
/// what was stored with it.
namespace UlmarEngine::Brix::FixedTexts {

// Shaders. A clipped variant is named kClipPrefix + base name + kClipCountSeparator + count.
inline constexpr char kDefaultShader[] = "Unlit/Transparent Colored";
inline constexpr char kPremultipliedShader[] = "Unlit/Premultiplied Colored";
inline constexpr char kTextShader[] = "Unlit/Text"; ///< for alpha-only textures
inline constexpr char kPackedFontShader[] = "Unlit/Transparent Packed";
inline constexpr char kPremultipliedMarker[] = "Premultiplied"; ///< in the names of shaders for premultiplied colours
inline constexpr char kPackedMarker[] = "Packed"; ///< in the names of shaders for fonts in single colour channels
inline constexpr char kEngineTextShader[] = "GUI/Text Shader"; ///< can't clip, so widgets use kTextShader instead
inline constexpr char kClipPrefix[] = "Hidden/";
inline constexpr char kClipCountSeparator[] = " ";
inline constexpr char kTextureClipSuffix[] = " (TextureClip)";
inline constexpr char kSoftClipSuffix[] = " (SoftClip)"; ///< for the legacy variant, which clips to one region
inline constexpr const char* kClipRangeProperties[] = {"_ClipRange0", "_ClipRange1", "_ClipRange2", "_ClipRange3"};
inline constexpr const char* kClipArgsProperties[] = {"_ClipArgs0", "_ClipArgs1", "_ClipArgs2", "_ClipArgs3"};
inline constexpr const char* kWorldToPanelProperties[] = {"_WorldToPanelX", "_WorldToPanelY"}; ///< two rows of a matrix
inline constexpr char kClipTextureProperty[] = "_ClipTex";
inline constexpr char kClipSharpnessProperty[] = "_ClipSharpness";
inline constexpr char kHalfPixelDeviceMarker[] = "Direct3D"; ///< looked for in SystemInfo::graphicsDeviceVersion

// Messages
/// Broadcast when the screen's size or a root's scale has changed.
inline constexpr char kUpdateAnchorsMessage[] = "UpdateAnchors";
inline constexpr char kStartMessage[] = "Start";
inline constexpr char kUpdateMessage[] = "Update";
inline constexpr char kLateUpdateMessage[] = "LateUpdate";

// Objects, layers, tags and preferences
inline constexpr char kDynamicNamePrefix[] = "[Brix] "; ///< begins the names of draw calls' materials and meshes
inline constexpr char kDefaultMeshName[] = "[Brix] Mesh";
inline constexpr char kDrawCallName[] = "[Brix] Draw Call";
inline constexpr char kDefaultSpriteName[] = "Sprite";
inline constexpr char kFlatRootName[] = "UI Root";
inline constexpr char k3DRootName[] = "UI Root (3D)";
inline constexpr char kDebugOverlayName[] = "_Brix Debug";
/// Begins the toolkit's class names, and is the name of the layer that a new UI prefers.
inline constexpr char kToolkitPrefix[] = "UI";
inline constexpr char kEnginePrefix[] = "UlmarEngine.";
inline constexpr char kFallbackLayer[] = "Default";
inline constexpr char kSnapshotPointTag[] = "EditorOnly";
inline constexpr char kSoundVolumeKey[] = "Sound";

// Separators
inline constexpr char kHierarchySeparator[] = "\\";
inline constexpr char kPathSeparator[] = "/";
inline constexpr char kByteSeparator[] = " "; ///< between groups of eight binary digits
inline constexpr char kLogSeparator[] = ", ";
inline constexpr char kNullObject[] = "Null";
inline constexpr char kNullFunction[] = "<null>";

// Text and input. Docs/Toolkit.md describes the markup and the language files.
inline constexpr std::u16string_view kColorEnd = u"[-]", kLinkStart = u"[url=", kLinkEnd = u"[/url]";
inline constexpr char kColoredPrefix[] = "[c][", kColoredSuffix[] = "[-][/c]"; ///< [c][RRGGBB]text[-][/c]
inline constexpr std::u16string_view kEllipsis = u"...", kWordEnds = u" \n,.";
inline constexpr char kEmptyTextPlaceholder[] = " ";
/// Characters that a dynamic font rasterises for every label: those that give the baseline, and those that underlines,
/// strikes and ellipses are drawn with.
inline constexpr char kFirstProbe[] = ")_-.", kSecondProbe[] = "A";
inline constexpr char kProgressFormat[] = "F2", kPercentSuffix[] = "%";
inline constexpr char kLineBreak[] = "\n", kEscapedLineBreak[] = "\\n";
inline constexpr char kQuote[] = "\"", kDoubledQuote[] = "\"\"";
inline constexpr std::u16string_view kCommentPrefix = u"//";
inline constexpr char kLanguageKey[] = "Language"; ///< the preference that stores the chosen language
inline constexpr char kDefaultLanguage[] = "English";
inline constexpr char kLanguageTable[] = "Localization"; ///< the resource with the table of all languages
inline constexpr char kTouchKeySuffix[] = " Mobile", kControllerKeySuffix[] = " Controller";
inline constexpr char kLocalizeMessage[] = "OnLocalize";
inline constexpr char kHorizontalAxis[] = "Horizontal", kVerticalAxis[] = "Vertical";
inline constexpr char kScrollAxis[] = "Mouse ScrollWheel";
inline constexpr char kKeyboardPlaceholder[] = "|"; ///< a hidden keyboard's text, whose deletion signals a backspace
inline constexpr char16_t kPasswordMask = u'*', kFallbackPasswordMask = u'x';
inline constexpr char kHighlightName[] = "Input Highlight", kCaretName[] = "Input Caret";

// Controls and tweens
inline constexpr char kCacheDefaultColorMessage[] = "CacheDefaultColor"; ///< sent to a scroll bar before it is faded
inline constexpr char kToggleLegacyMessage[] = "OnActivate";
inline constexpr char kPopupLegacyMessage[] = "OnSelectionChange";
inline constexpr char kDropDownName[] = "Drop-down List";
inline constexpr char kSavedOptionPrefix[] = "Brix State: "; ///< a preference's key, completed by the object's name
inline constexpr char kIdleClipName[] = "idle";
inline constexpr char kHidingMarker[] = "[00]"; ///< markup that makes the rest of a text invisible

} // namespace UlmarEngine::Brix::FixedTexts
