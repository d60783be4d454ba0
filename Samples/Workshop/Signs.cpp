/*
 * Hangs a line of text in front of a camera, near the lower edge of its view, with a script that
 * holds the next level's name.
 */
#include "Samples/Workshop/Signs.h"
#include "Samples/Scripts/Caption.h"
#include "Samples/Scripts/Signpost.h"
#include "Samples/Workshop/Props.h"
#include "ScriptApi/Graphics/Camera.h"

static void AddCaption(const Ref<Transform>& to, const char* key, float lineHeight) {
    Ref<Caption> caption = AddScript<Caption>(to);
    caption->font = As<Font>(GetBuiltin("Font", "Arial.ttf"));
    caption->key = key;
    caption->lineHeight = lineHeight;
    AddMesh(to, {}, caption->font->material(), {{"m_SortingOrder", INT16_MAX}}); // in front of all sprites
}

void AddSignpost(const Ref<Transform>& camera, const char* key, const char* nextLevel) {
    const Ref<Camera> lens = camera->GetComponent<Camera>();
    // m11 is 1 / tan(half the angle), so its inverse is the half height: about 0.577 at 60
    // degrees, which puts the sign 0.51 below the middle.
    const float halfHeight = lens->orthographic() ? lens->orthographicSize() // half the view's height at one metre
                                                  : 1 / Matrix4x4::Perspective(lens->fieldOfView(), 1, 1, 2).m11;
    Ref<Transform> sign = Place(camera, "Signpost", {0, -0.88f * halfHeight, 1});
    AddCaption(sign, key, 0.055f * halfHeight);
    AddScript<Signpost>(sign)->nextLevel = nextLevel;
}
