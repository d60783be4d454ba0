/*
 * Maps a result code to a fixed sentence in static storage, which callers must not free.
 */
#include "Platform/Sound/Result.h"

const char* SoundKit::GetErrorText(Result result) {
    // There is no default label, so that compilers can warn when a new enumerator has no text. A
    // number that matches no enumerator, such as 1 cast to Result, leaves the switch and gets the
    // text at the end.
    switch (result) {
    case Result::Ok: return "No errors.";
    case Result::NoFreeChannel: return "Every channel plays something more important. ";
    case Result::FileBad: return "The sound's file is damaged or cut short. ";
    case Result::CannotSeek: return "That position lies outside the sound's file. ";
    case Result::EndOfFile: return "The sound's file ended early. ";
    case Result::FileNotFound: return "The sound's file could not be opened. ";
    case Result::UnsupportedFormat: return "The data is in no sound format that can be decoded. ";
    case Result::InvalidHandle: return "The channel has ended or never played. ";
    case Result::InvalidParameter: return "A value is outside its range. ";
    case Result::OutOfMemory: return "The sound is too long to be kept in memory; stream it. ";
    case Result::NotReady: return "The sound's data has not arrived yet. ";
    case Result::OutputFailed: return "The sound device could not be opened. ";
    case Result::Uninitialized: return "The sound system is not running. ";
    }
    return "Unknown error.";
}
