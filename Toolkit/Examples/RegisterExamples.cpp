/*
 * Passes the example types to RegisterTypes in a single call. They are template arguments, so the
 * set is fixed at compile time, and a new example needs both its header above and its name in the
 * list. The names keep the order of the includes, by folder and then by alphabet, which makes the
 * two easy to compare.
 */
#include "Toolkit/Examples/RegisterExamples.h"
#include "Toolkit/Examples/Interface/ChatInput.h"
#include "Toolkit/Examples/Interface/DownloadTexture.h"
#include "Toolkit/Examples/Interface/EnvelopContent.h"
#include "Toolkit/Examples/Interface/ExampleDragDropItem.h"
#include "Toolkit/Examples/Interface/ExampleDragDropSurface.h"
#include "Toolkit/Examples/Interface/LanguageSelection.h"
#include "Toolkit/Examples/Interface/LoadLevelOnClick.h"
#include "Toolkit/Examples/Interface/OpenURLOnClick.h"
#include "Toolkit/Examples/Interface/SetColorPickerColor.h"
#include "Toolkit/Examples/Interface/Tutorial5.h"
#include "Toolkit/Examples/Interface/TypewriterEffect.h"
#include "Toolkit/Examples/Interface/UISliderColors.h"
#include "Toolkit/Examples/Inventory/EquipItems.h"
#include "Toolkit/Examples/Inventory/EquipRandomItem.h"
#include "Toolkit/Examples/Inventory/InvAttachmentPoint.h"
#include "Toolkit/Examples/Inventory/InvBaseItem.h"
#include "Toolkit/Examples/Inventory/InvDatabase.h"
#include "Toolkit/Examples/Inventory/InvEquipment.h"
#include "Toolkit/Examples/Inventory/InvGameItem.h"
#include "Toolkit/Examples/Inventory/InvStat.h"
#include "Toolkit/Examples/Inventory/UICursor.h"
#include "Toolkit/Examples/Inventory/UIEquipmentSlot.h"
#include "Toolkit/Examples/Inventory/UIItemSlot.h"
#include "Toolkit/Examples/Inventory/UIItemStorage.h"
#include "Toolkit/Examples/Inventory/UIStorageSlot.h"
#include "Toolkit/Examples/Motion/LagPosition.h"
#include "Toolkit/Examples/Motion/LagRotation.h"
#include "Toolkit/Examples/Motion/LookAtTarget.h"
#include "Toolkit/Examples/Motion/PanWithMouse.h"
#include "Toolkit/Examples/Motion/PlayIdleAnimations.h"
#include "Toolkit/Examples/Motion/Spin.h"
#include "Toolkit/Examples/Motion/SpinWithMouse.h"
#include "Toolkit/Examples/Motion/WindowAutoYaw.h"
#include "Toolkit/Examples/Motion/WindowDragTilt.h"

// The qualified name defines a function that the header has already declared, so a name that
// differs from the declaration fails to compile here instead of creating a second function. The
// types in the body need no prefix, because names there are looked up in the function's namespace.
void UlmarEngine::Brix::RegisterToolkitExamples() {
    // Nothing ties an include to an entry here: a type left out of this list still compiles, and
    // is just not registered by this call.
    RegisterTypes<ChatInput, DownloadTexture, EnvelopContent, ExampleDragDropItem, ExampleDragDropSurface,
                  LanguageSelection, LoadLevelOnClick, OpenURLOnClick, SetColorPickerColor, Tutorial5, TypewriterEffect,
                  UISliderColors, EquipItems, EquipRandomItem, InvAttachmentPoint, InvBaseItem, InvDatabase,
                  InvEquipment, InvGameItem, InvStat, UICursor, UIEquipmentSlot, UIItemSlot, UIItemStorage,
                  UIStorageSlot, LagPosition, LagRotation, LookAtTarget, PanWithMouse, PlayIdleAnimations, Spin,
                  SpinWithMouse, WindowAutoYaw, WindowDragTilt>();
}
