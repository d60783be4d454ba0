/*
 * Splits an identifier into folder, name and extension, and joins these into the paths that the
 * storages use. ParsePath does the work once; the other members classify a path or answer from the
 * stored parts. Whatever follows a question mark is cut off before the split.
 */
#include "SaveKit/Settings/SavePath.h"

namespace UlmarEngine::SaveKit {

constexpr std::u16string_view kSeparators = u"/\\";

bool SavePath::PathIsURL(const String& path) {
    const String lowerCase = path.ToLower();
    // The scheme alone is no URL: "http:" fails the length test. Upper case passes, as the path
    // was lowered first.
    for (std::u16string_view scheme : {u"http:", u"https:"})
        if (lowerCase.View().starts_with(scheme) && lowerCase.View().size() > scheme.size()) return true;
    return false;
}

bool SavePath::PathIsFolder(const String& path) {
    // Reads the last character, so the path needs at least one.
    return kSeparators.find(path[path.Length() - 1]) != kSeparators.npos;
}

PathType SavePath::GetPathType(const String& path) {
    // The URL test comes first, so a web address that ends in a slash isn't taken for a folder.
    return PathIsURL(path) ? PathType::URL : PathIsFolder(path) ? PathType::Folder : PathType::File;
}

void SavePath::ParsePath(const String& identifier, bool (*pathIsAbsolute)(const String&),
                         const String& persistentFolder) {
    fullString = identifier;
    userFolder = filename = extension = "";
    persistentPath = playerPrefsPath = filePath = persistentFolder;
    pathType = PathType::Folder;
    if (identifier.Length() == 0) return;

    const String path = identifier.Split(u"?", 2)[0];
    pathType = GetPathType(path);
    isAbsolute = pathIsAbsolute(path);
    if (isAbsolute) persistentPath = "";

    // For "saves/slot.1.sav" nameStart is 6, which gives the folder "saves", the name "slot.1" and
    // the extension ".sav". Without a separator it is 0 and the folder stays empty.
    const int nameStart = int(path.View().find_last_of(kSeparators) + 1);
    // Keeps at least one character, so that "/a.sav" has the folder "/" and not an empty one.
    if (nameStart > 0) userFolder = path.Substring(0, std::max(nameStart - 1, 1));
    const String name = path.Substring(nameStart);
    const int dot = name.LastIndexOf(u'.');
    filename = dot < 0 ? name : name.Substring(0, dot);
    // A dot at the very end makes no extension: "slot." becomes the name "slot".
    if (dot >= 0 && dot + 1 < name.Length()) extension = name.Substring(dot);

    playerPrefsPath = (userFolder == "" ? userFolder : userFolder + "/") + filename + extension;
    filePath = isAbsolute || IsURL() ? path : persistentPath + "/" + playerPrefsPath;
}

String SavePath::directoryPath() const {
    if (isAbsolute) return userFolder;
    return userFolder == "" ? persistentPath : persistentPath + "/" + userFolder;
}

void SavePath::RequirePlaceOnDisk() const {
    if (!HasPlaceOnDisk())
        throw DirectoryNotFoundException("'" + playerPrefsPath +
                                         "' has no place: this machine has no folder for the game's data.");
}

} // namespace UlmarEngine::SaveKit
