#include "Runtime/Physics/KitServices.h"
#include "Runtime/Core/LabelAllocator.h"
#include "Runtime/Core/Report.h"

void* NovodexAllocator::Allocate(size_t size) { return LabeledNew(size, MemLabel::Physics, kAlignment); }

void NovodexAllocator::Free(void* memory) { LabeledDelete(memory, MemLabel::Physics); }

void ErrorStream::Report(Code code, const char* message, const char* file, int line) {
    if (code != Code::DebugWarning) LogDiagnostic(message, 0, file, line, kReportError);
}
