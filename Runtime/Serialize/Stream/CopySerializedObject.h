#pragma once

class Object;

/// Gives the destination all stored fields of the source, and wakes it. A component stays with its game object, a game
/// object keeps its components. Objects of different classes, or of different script classes, are refused.
void CopySerializedObject(Object& source, Object& destination);
