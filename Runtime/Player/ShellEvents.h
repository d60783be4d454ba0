#pragma once

// Events between two frames. Scripts get each kind once in the next frame, however often it was queued.

void QueueDisplaysUpdatedEvent();
void QueueBannerClickedEvent();
void QueueBannerLoadedEvent();
void QueueInterstitialLoadedEvent();

void DispatchShellEvents(); // called every frame
