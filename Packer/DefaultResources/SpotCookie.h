#pragma once

class DefaultResources;

/// "Soft.psd": the disc with a soft edge that shapes spot lights without a cookie of their own.
void AddSpotCookie(DefaultResources& resources);
