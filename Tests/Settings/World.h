#pragma once
#include "Platform/App/SteppedMachine.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>
#include <variant>

using testing::ElementsAre;

/// Provides the settings managers, on a machine whose clock and preferences the test controls.
struct SettingsTest : testing::Test {
    App::SteppedMachine machine;
    ObjectModel model{{RegisterObjects, RegisterSettings}};

    /// Creates a manager from stored bytes, as loading a file does.
    template <class T> static T& Load(ManagerSlot slot, std::span<const uint8_t> bytes) {
        T* manager = CreateObjectAsleep<T>();
        SetManagerInSlot(slot, manager);
        ReadObjectFromVector(*manager, bytes);
        manager->CheckConsistency();
        manager->AwakeAfterLoad(kAwakeFromFile);
        return *manager;
    }
    /// The bytes of a file that holds these words, in little-endian order.
    static SerializedBytes Words(std::initializer_list<std::variant<int, float>> words) {
        SerializedBytes bytes;
        for (auto word : words)
            std::visit([&](auto value) { bytes.insert(bytes.end(), (uint8_t*)&value, (uint8_t*)(&value + 1)); }, word);
        return bytes;
    }
};
