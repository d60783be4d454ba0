#include "Runtime/Threads/Semaphore.h"
#include "Runtime/Core/Report.h"
#include <cerrno>
#include <semaphore.h>

static sem_t* Native(unsigned char* storage) { return reinterpret_cast<sem_t*>(storage); }

static void ReportFailure(const char* verb) { ReportError("Failed to %s a semaphore (errno:%d)\n", verb, errno); }

void Semaphore::Create() {
    static_assert(sizeof m_Semaphore >= sizeof(sem_t) && alignof(sem_t) <= 8);
    if (sem_init(Native(m_Semaphore), 0, 0) != 0) ReportFailure("open");
}

void Semaphore::Destroy() {
    if (sem_destroy(Native(m_Semaphore)) != 0) ReportFailure("close");
}

void Semaphore::WaitForSignal() {
    int result;
    do { result = sem_wait(Native(m_Semaphore)); } while (result != 0 && errno == EINTR); // a signal handler ran
    if (result != 0) ReportFailure("wait on");
}

void Semaphore::Signal() {
    if (sem_post(Native(m_Semaphore)) != 0) ReportFailure("post to");
}

void Semaphore::Reset() {
    Destroy();
    Create();
}
