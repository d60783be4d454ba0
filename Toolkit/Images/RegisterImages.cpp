/*
 * Registers the image widgets together with their data and base types, then the two sprite
 * animations in a second call.
 */
#include "Toolkit/Images/RegisterImages.h"
#include "Toolkit/Images/UI2DSprite.h"
#include "Toolkit/Images/UI2DSpriteAnimation.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Images/UISpriteAnimation.h"
#include "Toolkit/Images/UITexture.h"

void UlmarEngine::Brix::RegisterToolkitImages() {
    RegisterTypes<UISpriteData, UIAtlas, UIBasicSprite, UISprite, UITexture, UI2DSprite>();
    RegisterTypes<UISpriteAnimation, UI2DSpriteAnimation>();
}
