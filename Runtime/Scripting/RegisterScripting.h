#pragma once

/// Scripts for the object model: script components and assets, and the natives behind the script API's game objects,
/// components and transforms. The script classes of a game or a test are made known with RegisterTypes.
void RegisterScripting();
