#include "Runtime/Fonts/RegisterFonts.h"
#include "Runtime/Fonts/Faces/FontLibrary.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/Fonts/SystemFonts/SystemFonts.h"
#include "Runtime/Modules/FilledSlots.h"
#include "Runtime/Textures/Texture.h"

static FilledSlots s_Slots;

static void InitializeFontSystem() {
    InitSystemFonts();
    FontLibrary::Start();
    s_Slots.Fill(Texture::reloadListeners.rebuildFontTextures, Font::RebuildAllTextures);
}

/// All fonts are destroyed by now, and their faces closed.
static void CleanupFontSystem() {
    s_Slots.Clear();
    FontLibrary::Stop();
    CleanupSystemFonts();
    Font::flushTextMeshGeneratorCache = nullptr;
}

void RegisterFonts() {
    AddClassRegistrationCallbacks(Font::kClassID, ClassRegistry::AddClass<Font>, InitializeFontSystem, nullptr,
                                  CleanupFontSystem);
}
