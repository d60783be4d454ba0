/*
 * Passes the two ad classes and Application to RegisterTypes in one call.
 */
#include "ScriptApi/Services/RegisterServiceTypes.h"
#include "ScriptApi/Services/Advertisements.h"
#include "ScriptApi/Services/Application.h"

void UlmarEngine::RegisterServiceTypes() { RegisterTypes<ADBannerView, ADInterstitialAd, Application>(); }
