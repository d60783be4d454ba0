#pragma once

/// Lets animation clips drive a renderer's material slots ("m_Materials.Array.data[2]") and, through its property
/// block, material values ("material._Shininess", "material._Color.a").
void RegisterRendererAnimationBindings();
void UnregisterRendererAnimationBindings();
