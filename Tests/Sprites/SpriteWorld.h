/*
 * A fixture for sprite tests, which replaces the inherited object model by a smaller one and makes
 * opaque textures.
 */
#pragma once
#include "Runtime/Textures/Texture2D.h"
#include "Tests/Support/TestSprites.h"
#include "Tests/TextureAssets/TextureWorld.h"

/// Registers sprites, but not their renderer.
struct SpriteWorld : TextureWorld {
    SpriteWorld() {
        // The old model goes before the new one registers its classes.
        model.reset();
        model.emplace(
            std::vector<ObjectModel::Area>{RegisterObjects, RegisterTextures, ClassRegistry::AddClass<Sprite>});
    }
    static Texture2D& MakeOpaque(int width, int height) {
        return MakeMaskTexture(width, height, [](int, int) { return true; });
    }
};
