#pragma once
#include "Runtime/Objects/Behaviour.h"

class GUIElement;

/// Has the camera on the same game object draw the GUI elements of its layers over its picture.
class GUILayer : public Behaviour {
    ENGINE_CLASS(GUILayer, Behaviour, 92)
public:
    void RenderGUIElements();
    GUIElement* HitTest(float x, float y); // the one on top at that pixel, or null
};
