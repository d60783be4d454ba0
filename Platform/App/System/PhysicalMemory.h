#pragma once

/// The machine's memory; 0 if unknown.
int GetPhysicalMemoryMB();
