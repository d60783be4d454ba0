#include "Samples/Workshop/Signs.h"
#include "Samples/Scripts/Caption.h"
#include "Samples/Scripts/Signpost.h"
#include "Samples/Workshop/Props.h"

static void AddCaption(const Ref<Transform>& to, const char* text, float lineHeight) {
    Ref<Caption> caption = AddScript<Caption>(to);
    caption->font = As<Font>(GetBuiltin("Font", "Arial.ttf"));
    caption->text = text;
    caption->lineHeight = lineHeight;
    AddMesh(to, {}, caption->font->material());
}

void AddSignpost(const Ref<Transform>& camera, const char* text, const char* nextLevel) {
    Ref<Transform> sign = Place(camera, "Signpost", {0, -0.28f, 1});
    AddCaption(sign, text, 0.018f);
    AddScript<Signpost>(sign)->nextLevel = nextLevel;
}
