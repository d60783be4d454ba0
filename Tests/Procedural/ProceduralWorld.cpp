/*
 * Creates procedural textures and materials from serialized bytes, so that they are read and
 * awakened like objects from a file. The fields are written in exactly the order in which they are
 * read; one too many, too few or out of place would shift all that follow.
 */
#include "Tests/Procedural/ProceduralWorld.h"

ProceduralTexture* ProceduralWorld::MakeTexture(const StoredTexture& stored) {
    StoredBytes bytes;
    // The UID goes into the upper half of a 64-bit number.
    bytes.Add("Texture").AddReference(nullptr).Add(uint64_t(stored.uid) << 32).Add(stored.type);
    bytes.Add(stored.alphaSource).Add(uint64_t(0)).Add(int(stored.isAlphaGrayscale)).Add(stored.mipmaps);
    bytes.Add(stored.format).Add(1).Add(1).Add(0.f).Add(0).Add(std::span(stored.baked));
    bytes.Add(stored.parameters).Add(stored.usage).Add(0);
    auto* texture = CreateObjectAsleep<ProceduralTexture>();
    ReadObjectFromVector(*texture, bytes.bytes);
    SerializedBytes written;
    WriteObjectToVector(*texture, written);
    // Writing the object back must give the same bytes, which exposes a field in the wrong place.
    // This comes before awakening, so it compares just what was read.
    EXPECT_EQ(written, bytes.bytes);
    texture->AwakeAfterLoad(kAwakeFromFile);
    return texture;
}

ProceduralMaterial* ProceduralWorld::MakeMaterial(const StoredMaterial& stored, SubstanceArchive* package) {
    StoredBytes bytes;
    bytes.Add("Material").AddReference(nullptr).Add(0).Add(-1).Add(0).Add(0).Add(0); // Material's own fields
    // The size is written twice, for width and height.
    bytes.Add(stored.size).Add(stored.size).Add(1).Add(int(stored.textures.size()));
    // A null texture is written as a null reference, which a test relies on.
    for (const ProceduralTexture* texture : stored.textures) bytes.AddReference(texture);
    bytes.Add(stored.flags).Add(stored.loadingBehavior).AddReference(package).Add(int(stored.inputs.size()));
    for (const StoredInput& input : stored.inputs) {
        // Only the first of the value's four numbers can be chosen; the others are 0.
        bytes.Add(input.name).Add("").Add("").Add(input.type).Add(input.value).Add(0.f).Add(0.f).Add(0.f);
        bytes.AddReference(input.texture).Add(input.kind).Add(input.index).Add(input.uid).Add(0);
        bytes.Add(input.minimum).Add(input.maximum).Add(0.f).Add(input.flags).Add(0).Add(int(input.choices.size()));
        for (int choice : input.choices) bytes.Add(choice).Add("choice");
    }
    bytes.Add(stored.prototype).Add(stored.animationRate).Add(uint64_t(0)).Add(uint64_t(0));
    auto* material = CreateObjectAsleep<ProceduralMaterial>();
    ReadObjectFromVector(*material, bytes.bytes);
    // Awakening acts on the loading behavior, so everything the material refers to must have been
    // read by now.
    material->AwakeAfterLoad(kAwakeFromFile);
    return material;
}
