#include "Samples/Gallery/Gallery.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"
#include "Samples/Gallery/Exhibit.h"
#include "Samples/Gallery/Room.h"

static List<Gallery> s_Galleries;
static std::unique_ptr<Room> s_Room; // from the first picture to the end, whatever level is there

template <class Kind> void Gallery::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Hour, "m_Hour");
    if (transfer.IsReading()) m_Hour = std::clamp(m_Hour, 0, int(Hour::Night));
}
IMPLEMENT_TRANSFER(Gallery)

void Gallery::JoinManager() { s_Galleries.Add(m_Node); }

void Gallery::DrawAll() {
    s_Galleries.ForEach([](Gallery& gallery) {
        if (!s_Room) s_Room = std::make_unique<Room>();
        s_Room->Draw(Hour(gallery.m_Hour), float(GetTimeManager().GetTime()));
    });
}

void RegisterGallery() {
    ClassRegistry::AddClass<Exhibit>();
    AddClassRegistrationCallbacks(Gallery::kClassID, ClassRegistry::AddClass<Gallery>, nullptr, nullptr,
                                  [] { s_Room.reset(); });
    gPlayerLoopCallbacks.renderOverlayCanvases = Gallery::DrawAll; // after the cameras, of which it has none
}
