#pragma once

/// What the gallery's large picture can show. Levels store the numbers.
enum class Sight { Boat, Buoy, Lighthouse, Lamp };
