#pragma once

/// Makes the sample's script classes known by name, to the player and to the packer alike.
void RegisterSampleScripts();
