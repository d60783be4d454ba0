#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/RenderSurface.h"

class Component;
class RenderTexture;

/// A full-screen effect of a camera: a script's OnRenderImage.
struct ImageFilter {
    using Callback = void (*)(Component& component, RenderTexture* source, RenderTexture* destination);
    Component* component = nullptr;
    Callback callback = nullptr;
    bool transformsToLDR = false; // what it writes needs no HDR target
    bool afterOpaque = false;     // it runs before the transparent objects, not at the end

    bool IsSameAs(const ImageFilter& other) const { return component == other.component && callback == other.callback; }
};

/// A camera's two filter chains, each in the order of the components, and the pooled targets that they ping-pong
/// between. For one render: PrepareImageFilters, DoImageFilters after the opaque objects and at the end,
/// ReleaseTargets.
class ImageFilters {
public:
    void AddImageFilter(const ImageFilter& filter);
    void RemoveImageFilters(const ImageFilter& filter);
    bool HasOpaqueFilters() const { return !GetFiltersInEffect().opaqueFilters.empty(); }
    bool HasFilters() const { return HasOpaqueFilters() || !GetFiltersInEffect().finalFilters.empty(); }

    /// Takes the targets, if there are filters or force is set. Filters that are added from now on wait for the next
    /// render; those that are removed are skipped.
    void PrepareImageFilters(bool force, bool hdr, int antiAliasing);
    void ReleaseTargets();

    RenderTexture* GetImageFilterSourceTarget() const { return m_TargetA; }      // what the camera starts to draw into
    RenderTexture* GetImageFilterResultTarget() const { return m_ResultTarget; } // the image after the last chain
    /// Where the transparent objects go; or, with forGrab, where the back buffer is copied for the final chain.
    RenderTexture* GetImageFilterRenderTarget(bool intermediate, bool forGrab) const;

    struct Chain {
        RenderTexture* finalTarget; // null for the back buffer
        bool intermediate;          // the camera draws into a target even without final filters
        bool afterOpaque;           // which of the two chains
        bool grabbed;               // the camera draws into the back buffer, which was copied into the source
        bool hdr;
    };
    void DoImageFilters(const Chain& chain);

private:
    using FilterList = Vector<ImageFilter, MemLabel::DynamicArray>;
    struct Filters {
        FilterList opaqueFilters, finalFilters;
    };
    const Filters& GetFiltersInEffect() const { return m_IsPrepared ? m_Prepared : m_Registered; }
    void RunFilters(const FilterList& filters, RenderTexture* source, RenderTexture* destination,
                    const Chain& settings);
    void ReleaseSpare(RenderTexture* target);

    Filters m_Registered;
    Filters m_Prepared; // a copy for this render, in which a removed filter has no component
    bool m_IsPrepared = false;
    RenderTexture* m_TargetA = nullptr; // with a depth buffer
    RenderTexture* m_TargetB = nullptr; // without a depth buffer
    RenderTexture* m_ResultTarget = nullptr;
};

/// A pooled target as large as the current camera's picture. Null when there can't be one.
RenderTexture* GetImageFilterTarget(bool withDepth, bool hdr, int antiAliasing);

struct TargetSurfaces {
    RenderSurfaceHandle color, depth;
};
/// What to bind in order to draw into a target (null: the back buffer). A chain's last filter gets the depth of the
/// chain's source with it, so that what is drawn afterwards is still tested against the scene.
TargetSurfaces GetSurfacesForBlit(RenderTexture* target);
/// True while a chain runs, for the back buffer and for its camera's target texture. The camera's picture fills only
/// its viewport there.
bool IsSharedWithOtherCameras(const RenderTexture* target);
