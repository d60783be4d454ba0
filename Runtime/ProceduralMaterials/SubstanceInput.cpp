#include "Runtime/ProceduralMaterials/SubstanceInput.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <cassert>
#include <cmath>

template <class Kind> void SubstanceValue::Transfer(Kind& transfer) {
    transfer.Transfer(scalar[0], "scalar[0]");
    transfer.Transfer(scalar[1], "scalar[1]");
    transfer.Transfer(scalar[2], "scalar[2]");
    transfer.Transfer(scalar[3], "scalar[3]");
    transfer.Transfer(texture, "texture");
}

template <class Kind> void SubstanceEnumItem::Transfer(Kind& transfer) {
    transfer.Transfer(value, "value");
    transfer.Transfer(text, "text");
}

template <class Kind> void SubstanceInput::Transfer(Kind& transfer) {
    transfer.Transfer(name, "name");
    transfer.Transfer(label, "label");
    transfer.Transfer(group, "group");
    transfer.Transfer(type, "type");
    transfer.Transfer(value, "value");
    transfer.Transfer(internalType, "internalType");
    transfer.Transfer(internalIndex, "internalIndex");
    transfer.Transfer(internalIdentifier, "internalIdentifier");
    transfer.Transfer(componentLabels, "componentLabels");
    transfer.Transfer(minimum, "minimum");
    transfer.Transfer(maximum, "maximum");
    transfer.Transfer(step, "step");
    transfer.Transfer(flags, "flags");
    if (transfer.IsReading()) flags = (flags & ~uint32_t(kClearedWhenRead)) | kMustBeSent;
    transfer.Transfer(alteredTexturesUID, "alteredTexturesUID");
    transfer.Transfer(enumValues, "enumValues");
}
template void SubstanceInput::Transfer(StreamWriteTransfer&);
template void SubstanceInput::Transfer(StreamReadTransfer&);
template void SubstanceInput::Transfer(PointerRemapTransfer&);
template void SubstanceInput::Transfer(TypeTreeBuildTransfer&);

void SubstanceValue::TakePicture() {
    assert(IsMainThread());
    picture = nullptr;
    Texture2D* source = texture;
    if (!source) return;
    auto taken = std::make_shared<Procedural::Picture>();
    taken->width = source->GetDataWidth();
    taken->height = source->GetDataHeight();
    const int rowBytes = GetRowBytes(taken->width, RGBA32);
    taken->pixels.resize(size_t(rowBytes) * size_t(taken->height));
    const ImageView view(taken->width, taken->height, rowBytes, RGBA32, taken->pixels.data());
    if (source->ExtractStoredImage(view))
        picture = std::move(taken);
    else
        ReportErrorAbout(source->GetInstanceID(),
                         "The texture '%s' can't be used by a procedural material: its pixels are neither in memory "
                         "nor in a file. Make it readable.",
                         source->GetName());
}

int SubstanceInput::CountComponents() const {
    switch (internalType) {
    case Procedural::kFloatInput:
    case Procedural::kIntegerInput: return 1;
    case Procedural::kFloat2Input:
    case Procedural::kInteger2Input: return 2;
    case Procedural::kFloat3Input:
    case Procedural::kInteger3Input: return 3;
    case Procedural::kFloat4Input:
    case Procedural::kInteger4Input: return 4;
    default: return 0;
    }
}

bool SubstanceInput::IsInteger() const {
    switch (internalType) {
    case Procedural::kIntegerInput:
    case Procedural::kInteger2Input:
    case Procedural::kInteger3Input:
    case Procedural::kInteger4Input: return true;
    default: return false;
    }
}

bool SubstanceInput::SetValue(SubstanceValue& newValue) {
    float* const scalar = newValue.scalar;
    const int count = CountComponents();
    if (type == kEnumeration && !enumValues.empty()) {
        const int chosen = FloatToInt(scalar[0]);
        if (std::ranges::find(enumValues, chosen, &SubstanceEnumItem::value) == enumValues.end())
            scalar[0] = float(enumValues[0].value);
    } else {
        const float lowest = IsInteger() ? std::trunc(minimum) : minimum;
        const float highest = IsInteger() ? std::trunc(maximum) : maximum;
        for (float* component = scalar; component < scalar + count; ++component) {
            if (IsInteger()) *component = std::trunc(*component + 0.5f);
            if (flags & kClamped) *component = *component < lowest ? lowest : std::min(*component, highest);
        }
    }
    if (type == kTexture) {
        value.texture = newValue.texture;
        value.picture = newValue.picture;
    } else {
        if (std::equal(scalar, scalar + count, value.scalar)) return false;
        std::copy_n(scalar, count, value.scalar);
    }
    flags |= kChanged;
    return true;
}
