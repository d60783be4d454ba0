#pragma once

class DefaultResources;

/// "Arial.ttf": the font, its material and its texture. The face is Liberation Sans, which has the same metrics and may
/// be shipped (SIL Open Font License). Needs the built-in shaders.
void AddDefaultFont(DefaultResources& resources);

const char* GetDefaultFontPath(); // the font's file on the machine that packs
