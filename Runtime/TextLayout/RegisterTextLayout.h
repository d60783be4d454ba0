#pragma once
void RegisterTextLayout(); // the cache of laid-out texts follows the frames and the fonts
