#pragma once

/// Of the day, in the gallery's pictures. Levels store the numbers.
enum class Hour { Morning, Noon, Evening, Night };
