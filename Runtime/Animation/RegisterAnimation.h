#pragma once

/// Clips, and the legacy Animation component that plays them.
void RegisterAnimation();
