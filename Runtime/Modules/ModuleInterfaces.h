#pragma once

// Interfaces of optional modules. A module installs its interface when it registers and removes it when it ends. Null
// means that the engine lacks the module.

class IAnimation;
class IAnimationStateNetworkProvider;
class IAudio;
class ICameraCapture;
class ICameras;
class IPhysics;
class IPhysics2D;
class IRaycast;
class ITerrainManager;

template <class Interface> inline constinit Interface* installedModule = nullptr;

inline IAnimation* GetIAnimation() { return installedModule<IAnimation>; }
inline void SetIAnimation(IAnimation* module) { installedModule<IAnimation> = module; }
inline IAnimationStateNetworkProvider* GetIAnimationStateNetworkProvider() {
    return installedModule<IAnimationStateNetworkProvider>;
}
inline void SetIAnimationStateNetworkProvider(IAnimationStateNetworkProvider* module) {
    installedModule<IAnimationStateNetworkProvider> = module;
}
inline IAudio* GetIAudio() { return installedModule<IAudio>; }
inline void SetIAudio(IAudio* module) { installedModule<IAudio> = module; }
inline ICameraCapture* GetICameraCapture() { return installedModule<ICameraCapture>; }
inline void SetICameraCapture(ICameraCapture* module) { installedModule<ICameraCapture> = module; }
inline ICameras* GetICameras() { return installedModule<ICameras>; }
inline void SetICameras(ICameras* module) { installedModule<ICameras> = module; }
inline IPhysics* GetIPhysics() { return installedModule<IPhysics>; }
inline void SetIPhysics(IPhysics* module) { installedModule<IPhysics> = module; }
inline void SetIPhysics2D(IPhysics2D* module) { installedModule<IPhysics2D> = module; }
inline IRaycast* GetIRaycast() { return installedModule<IRaycast>; }
inline void SetIRaycast(IRaycast* module) { installedModule<IRaycast> = module; }
inline ITerrainManager* GetITerrainManager() { return installedModule<ITerrainManager>; }
inline void SetITerrainManager(ITerrainManager* module) { installedModule<ITerrainManager> = module; }
