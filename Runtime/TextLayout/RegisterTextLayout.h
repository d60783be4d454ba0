#pragma once
void RegisterTextLayout(); // ties the cache of laid-out texts to the frames and to rebuilds of fonts
