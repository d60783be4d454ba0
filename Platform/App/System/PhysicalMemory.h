#pragma once

/// Of the machine; 0 when it doesn't tell.
int GetPhysicalMemoryMB();
