/*
 * Loads the level named in its field when a click reaches OnClick, which is registered by name for
 * that.
 */
#include "Samples/Scripts/Title/LevelButton.h"
#include "ScriptApi/Services/Application.h"

using namespace UlmarEngine;

void LevelButton::Describe(Description<LevelButton>& type) {
    type.Class<ScriptBehaviour>("LevelButton");
    type.Field("level", &LevelButton::level);
    type.Method("OnClick", &LevelButton::OnClick);
}

void LevelButton::OnClick() { Application::LoadLevel(level); }
