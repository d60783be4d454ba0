#pragma once

/// Counts signals, and lets a thread wait for one. A platform call that fails is reported, and the caller goes on.
class Semaphore {
public:
    Semaphore() { Create(); }
    ~Semaphore() { Destroy(); }
    Semaphore(const Semaphore&) = delete;
    Semaphore& operator=(const Semaphore&) = delete;

    void WaitForSignal();
    void Signal();
    void Reset(); // forgets the signals that nobody waited for

private:
    void Create();
    void Destroy();

    alignas(8) unsigned char m_Semaphore[32]; // the system's own, whose header stays out of the engine's
};
