#pragma once

/// A counting semaphore, initially 0. If a system call fails, it is reported and the caller continues.
class Semaphore {
public:
    Semaphore() { Create(); }
    ~Semaphore() { Destroy(); }
    Semaphore(const Semaphore&) = delete;
    Semaphore& operator=(const Semaphore&) = delete;

    void WaitForSignal();
    void Signal();
    void Reset(); // sets the count to 0; no thread may be waiting

private:
    void Create();
    void Destroy();

    alignas(8) unsigned char m_Semaphore[32]; // a sem_t, whose header stays out of this one
};
