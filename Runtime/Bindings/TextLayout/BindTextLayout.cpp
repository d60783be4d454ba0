#include "Runtime/Bindings/TextLayout/BindTextLayout.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/TextLayout/TextGenerator.h"
#include "ScriptApi/Graphics/TextGenerator.h"

namespace Api = UlmarEngine;

ASSERT_SAME_VALUE(TextAnchor::UpperRight, Api::TextAnchor::UpperRight);
ASSERT_SAME_VALUE(TextAnchor::MiddleCenter, Api::TextAnchor::MiddleCenter);
ASSERT_SAME_VALUE(TextAnchor::LowerRight, Api::TextAnchor::LowerRight);
ASSERT_SAME_VALUE(HorizontalWrapMode::Overflow, Api::HorizontalWrapMode::Overflow);
ASSERT_SAME_VALUE(VerticalWrapMode::Overflow, Api::VerticalWrapMode::Overflow);

namespace {
using Api::UICharInfo, Api::UILineInfo;

const TextGenerator& Self(const void* generator) { return *static_cast<const TextGenerator*>(generator); }

bool Populate(void* generator, const Script::String& text, const Api::TextGenerationSettings& settings) {
    const Script::String kept = text; // a font that rebuilds its texture calls scripts, which may change the text
    return static_cast<TextGenerator*>(generator)->Populate(
        kept.View(), Unwrap<Font>(settings.font),
        {.color = ColorRGBA32::FromColorRGBAf(ToEngine(settings.color)),
         .fontSize = settings.fontSize,
         .lineSpacing = settings.lineSpacing,
         .scaleFactor = settings.scaleFactor,
         .fontStyle = int(settings.fontStyle),
         .richText = settings.richText,
         .resizeTextForBestFit = settings.resizeTextForBestFit,
         .resizeTextMinSize = settings.resizeTextMinSize,
         .resizeTextMaxSize = settings.resizeTextMaxSize,
         .verticalOverflow = VerticalWrapMode(settings.verticalOverflow),
         .horizontalOverflow = HorizontalWrapMode(settings.horizontalOverflow),
         .updateBounds = settings.updateBounds,
         .anchor = TextAnchor(settings.textAnchor),
         .extents = ToEngine(settings.generationExtents),
         .pivot = ToEngine(settings.pivot),
         .generateOutOfBounds = settings.generateOutOfBounds});
}

void GetVertices(const void* generator, Script::List<Api::UIVertex>& vertices) {
    vertices.assign(Self(generator).result.vertices.size(), Api::UIVertex::simpleVert);
    Api::UIVertex* vertex = vertices.data();
    for (const ColoredVertex& source : Self(generator).result.vertices) {
        vertex->position = ToScript(source.position);
        vertex->color = ToScript(source.color);
        vertex->uv0 = ToScript(source.uv);
        ++vertex;
    }
}

void GetCharacters(const void* generator, Script::List<UICharInfo>& characters) {
    characters.Clear();
    for (const LaidOutText::Character& character : Self(generator).result.characters)
        characters.Add({ToScript(character.cursorPos), character.width});
}

void GetLines(const void* generator, Script::List<UILineInfo>& lines) {
    lines.Clear();
    for (const LaidOutText::Line& line : Self(generator).result.lines)
        lines.Add({line.startIndex, FloatToInt<int32_t>(line.height)});
}

template <class T, auto fill> Script::Array<T> GetArray(const void* generator) {
    Script::Array<T> array;
    fill(generator, array);
    return array;
}

template <auto list> int32_t Count(const void* generator) { return int32_t((Self(generator).result.*list).size()); }

void* Init() { return new TextGenerator; }
void Dispose(void* generator) { delete static_cast<TextGenerator*>(generator); }
int32_t GetBestFitSize(const void* generator) { return Self(generator).fontSizeUsedForBestFit; }
Api::Rect GetRectExtents(const void* generator) {
    return {0, 0, Self(generator).rectExtents.x, Self(generator).rectExtents.y};
}

void BindTextGeneratorNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.TextGenerator::Init", Init);
    binder.Bind("UlmarEngine.TextGenerator::Dispose_cpp", Dispose);
    binder.Bind("UlmarEngine.TextGenerator::INTERNAL_CALL_Populate_Internal_cpp", Populate);
    binder.Bind("UlmarEngine.TextGenerator::GetVerticesInternal", GetVertices);
    binder.Bind("UlmarEngine.TextGenerator::GetCharactersInternal", GetCharacters);
    binder.Bind("UlmarEngine.TextGenerator::GetLinesInternal", GetLines);
    binder.Bind("UlmarEngine.TextGenerator::GetVerticesArray", GetArray<Api::UIVertex, GetVertices>);
    binder.Bind("UlmarEngine.TextGenerator::GetCharactersArray", GetArray<UICharInfo, GetCharacters>);
    binder.Bind("UlmarEngine.TextGenerator::GetLinesArray", GetArray<UILineInfo, GetLines>);
    binder.Bind("UlmarEngine.TextGenerator::get_rectExtents", GetRectExtents);
    binder.Bind("UlmarEngine.TextGenerator::get_vertexCount", Count<&LaidOutText::vertices>);
    binder.Bind("UlmarEngine.TextGenerator::get_characterCount", Count<&LaidOutText::characters>);
    binder.Bind("UlmarEngine.TextGenerator::get_lineCount", Count<&LaidOutText::lines>);
    binder.Bind("UlmarEngine.TextGenerator::get_fontSizeUsedForBestFit", GetBestFitSize);
}
} // namespace

void BindTextLayout() {
    Script::RegisterTypes<Api::TextGenerator>();
    BindNatives(BindTextGeneratorNatives);
}
