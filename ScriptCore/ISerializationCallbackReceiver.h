#pragma once

namespace Script {
template <class T> class Description;

/// For a class or struct with data that can't be stored as it is. Of objects inside each other, the outer one is the
/// first to hear OnBeforeSerialize and the last to hear OnAfterDeserialize.
class ISerializationCallbackReceiver {
public:
    static void Describe(Description<ISerializationCallbackReceiver>& type);
    virtual void OnBeforeSerialize() = 0;  ///< puts the data into stored fields
    virtual void OnAfterDeserialize() = 0; ///< takes it out again, perhaps on the loading thread

protected:
    ~ISerializationCallbackReceiver() = default;
};

} // namespace Script
