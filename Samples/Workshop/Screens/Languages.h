#pragma once

/// The texts of all the sample's screens, in English and German, as the resource that Localization loads.
void PackLanguages();
