#pragma once

#include <string>
#include <vector>

#include "base/platform/linux/x11/connection.h"
#include "support/host/host.h"

// A host's top-level window with a plug-in's editor in it, on a connection of its own. Each follows the other's size.
class HostWindow {
public:
    // When the window is mapped. JUCE waits for the event of the editor's arrival, has often read it by then along with a
    // reply, and sleeps on it until the server sends another.
    enum class Mapped { BeforeTheEditorComes, OnceItsArrivalIsHandled };

    // Throws when there is no display or no editor.
    HostWindow(Host& plugin, const std::string& title, Mapped mapped = Mapped::BeforeTheEditorComes);
    ~HostWindow();  // doesn't close the editor: that is the caller's choice

    xcb_window_t Id() const { return id_; }
    void Serve();  // the host's turn: its events, then the plug-in's idle call
    void Resize(Host::Size size);

    bool close_requested = false;
    // What hosts do with the editor's wishes. Without these they are granted at once.
    bool refuses_sizes = false;  // and says so
    bool grants_late = false;    // says yes, and leaves the rest to the test's Resize
    bool never_shrinks = false;  // says yes too, and puts the editor's own window back to the host's size
    std::vector<Host::Size> size_requests;
    std::vector<int> keys;  // the scan codes that went down here

private:
    bool IsAsleep() const;
    void PutEditorBack();

    Host& plugin_;
    X11::Connection x_;
    xcb_window_t id_ = XCB_NONE;
    bool awaits_arrival_;
    Host::Size seen_;
    std::vector<Host::Size> granted_;
};
