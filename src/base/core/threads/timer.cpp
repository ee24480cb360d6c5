#include "base/core/threads/timer.h"

#include "base/core/threads/gui_loop.h"

void YTimer::Start(int32_t period) { YGuiLoop::Get().Add(*this, period); }

void YTimer::Stop() { YGuiLoop::Get().Remove(*this); }

bool YTimer::IsRunning() const { return YGuiLoop::Get().Has(*this); }
