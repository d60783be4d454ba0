#include "Runtime/Fonts/RegisterFonts.h"
#include "Runtime/Fonts/Faces/FontLibrary.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/Fonts/SystemFonts/SystemFonts.h"
#include "Runtime/Textures/Texture.h"

static void InitializeFontSystem() {
    InitSystemFonts();
    FontLibrary::Start();
    Texture::reloadListeners.rebuildFontTextures = Font::RebuildAllTextures;
}

/// All fonts are destroyed by now, and their faces closed.
static void CleanupFontSystem() {
    Texture::reloadListeners.rebuildFontTextures = nullptr;
    FontLibrary::Stop();
    CleanupSystemFonts();
    Font::flushTextMeshGeneratorCache = nullptr;
}

void RegisterFonts() {
    AddClassRegistrationCallbacks(Font::kClassID, ClassRegistry::AddClass<Font>, InitializeFontSystem, nullptr,
                                  CleanupFontSystem);
}
