#pragma once

namespace Script {
template <class T> class Description;

/// For a class or struct with data that can't be stored as it is. Where such objects are nested, OnBeforeSerialize is
/// called on the outer one first, and OnAfterDeserialize on the outer one last.
class ISerializationCallbackReceiver {
public:
    static void Describe(Description<ISerializationCallbackReceiver>& type);
    virtual void OnBeforeSerialize() = 0;  ///< copies the data into stored fields
    virtual void OnAfterDeserialize() = 0; ///< restores the data from them, perhaps on the loading thread

protected:
    ~ISerializationCallbackReceiver() = default;
};

} // namespace Script
