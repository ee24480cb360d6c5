#include "base/platform/clipboard.h"

#include <poll.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <memory>

#include "base/platform/clock.h"
#include "base/platform/error.h"
#include "base/platform/linux/x11/reply.h"
#include "base/platform/thread.h"

// Under X11 nobody keeps the data: the program that has put it there hands it to each one that asks, until another
// program takes the clipboard over. XCB, since Xlib ends the process on an error and leaves its threads to the host.

namespace {

using X11::Reply;

constexpr xcb_atom_t kNone = XCB_ATOM_NONE;

bool Fail(int reason) {
    errno = reason;
    return YSystemError::Keep(false);
}

// A connection of our own with an invisible window, which the protocol needs on both sides.
class Connection {
public:
    Connection() : x_(xcb_connect(nullptr, nullptr)) {
        if (!IsOpen()) return;
        window_ = xcb_generate_id(x_);
        const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
        const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(x_)).data->root;
        xcb_create_window(x_, 0, window_, root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT,
                          XCB_CW_EVENT_MASK, &events);
    }
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;
    ~Connection() { xcb_disconnect(x_); }

    bool IsOpen() const { return xcb_connection_has_error(x_) == 0; }

    xcb_atom_t Atom(const std::string& name) const { return X11::AwaitAtom(x_, X11::AskAtom(x_, name)); }

    xcb_window_t OwnerOf(xcb_atom_t selection) const {
        const auto request = xcb_get_selection_owner(x_, selection);
        const Reply<xcb_get_selection_owner_reply_t> reply(xcb_get_selection_owner_reply(x_, request, nullptr));
        return reply ? reply->owner : XCB_NONE;
    }

protected:
    xcb_connection_t* x_;
    xcb_window_t window_ = XCB_NONE;
};

// Serves what was put there, on a thread of its own that lives until another program takes the clipboard over.
class Owner : Connection {
public:
    using Connection::IsOpen;

    bool Take(const std::vector<YSystemClipboard::Form>& forms) {
        const size_t largest = xcb_get_maximum_request_length(x_) * size_t{4} - 64;  // usually 16 MB
        for (const auto& form : forms) {
            if (form.data.size() > largest) return Fail(EFBIG);
            forms_.push_back({Atom(form.name), form.data});
        }
        xcb_set_selection_owner(x_, window_, clipboard_, XCB_CURRENT_TIME);
        return OwnerOf(clipboard_) == window_ || Fail(EACCES);
    }

    void Serve() {
        HandToManager();
        while (const Reply<xcb_generic_event_t> event{xcb_wait_for_event(x_)}) {
            switch (event->response_type & 0x7F) {
                case XCB_SELECTION_REQUEST:
                    Answer(*reinterpret_cast<const xcb_selection_request_event_t*>(event.get()));
                    break;
                case XCB_SELECTION_CLEAR:
                    OwnerOf(clipboard_);  // waits: the server forgets what it hasn't read when a client goes
                    return;
            }
        }
    }

private:
    struct Form {
        xcb_atom_t name;
        std::string data;
    };

    std::vector<xcb_atom_t> Names() const {
        std::vector<xcb_atom_t> names;
        for (const Form& form : forms_) names.push_back(form.name);
        return names;
    }

    // Desktops run a program that keeps the data when its owner ends; it has to be asked.
    void HandToManager() {
        const xcb_atom_t manager = Atom("CLIPBOARD_MANAGER"), save = Atom("SAVE_TARGETS");
        if (OwnerOf(manager) == XCB_NONE) return;
        Store(window_, save, XCB_ATOM_ATOM, Names());
        xcb_convert_selection(x_, window_, manager, save, save, XCB_CURRENT_TIME);
        xcb_flush(x_);
    }

    void Store(xcb_window_t window, xcb_atom_t property, xcb_atom_t type, const std::vector<xcb_atom_t>& atoms) {
        xcb_change_property(x_, XCB_PROP_MODE_REPLACE, window, property, type, 32, static_cast<uint32_t>(atoms.size()),
                            atoms.data());
    }

    bool Convert(xcb_window_t window, xcb_atom_t name, xcb_atom_t property) {
        if (name == targets_) {
            auto names = Names();
            names.insert(names.end(), {targets_, multiple_});
            Store(window, property, XCB_ATOM_ATOM, names);
            return true;
        }
        const auto form = std::ranges::find(forms_, name, &Form::name);
        if (form == forms_.end()) return false;
        xcb_change_property(x_, XCB_PROP_MODE_REPLACE, window, property, name, 8,
                            static_cast<uint32_t>(form->data.size()), form->data.data());
        return true;
    }

    // Several at once: the property lists pairs of a form and the property that it should go to.
    bool ConvertMultiple(xcb_window_t window, xcb_atom_t property) {
        const auto request = xcb_get_property(x_, 0, window, property, XCB_ATOM_ANY, 0, 1024);
        const Reply<xcb_get_property_reply_t> list(xcb_get_property_reply(x_, request, nullptr));
        if (!list || list->format != 32) return false;
        const auto* const atoms = static_cast<const xcb_atom_t*>(xcb_get_property_value(list.get()));
        std::vector<xcb_atom_t> pairs(atoms, atoms + list->value_len / 2 * 2);
        for (size_t i = 0; i < pairs.size(); i += 2) {
            if (!Convert(window, pairs[i], pairs[i + 1])) pairs[i + 1] = kNone;
        }
        Store(window, property, list->type, pairs);
        return true;
    }

    void Answer(const xcb_selection_request_event_t& request) {
        const xcb_atom_t property = request.property != kNone ? request.property : request.target;
        const bool converted = request.target == multiple_ ? ConvertMultiple(request.requestor, property)
                                                           : Convert(request.requestor, request.target, property);
        alignas(4) char event[32] = {};  // the protocol's events have this size
        auto& notify = *new (event) xcb_selection_notify_event_t{};
        notify.response_type = XCB_SELECTION_NOTIFY;
        notify.time = request.time;
        notify.requestor = request.requestor;
        notify.selection = request.selection;
        notify.target = request.target;
        notify.property = converted ? property : kNone;
        xcb_send_event(x_, 0, request.requestor, 0, event);
        xcb_flush(x_);
    }

    const xcb_atom_t clipboard_ = Atom("CLIPBOARD"), targets_ = Atom("TARGETS"), multiple_ = Atom("MULTIPLE");
    std::vector<Form> forms_;
};

// One paste. The user waits for it, so the other program gets only so much time and memory.
class Reader : Connection {
public:
    using Connection::IsOpen;

    std::optional<std::string> Read(const std::string& name) {
        const xcb_atom_t target = Atom(name), property = Atom("VELTRIM_CLIPBOARD");
        xcb_convert_selection(x_, window_, Atom("CLIPBOARD"), target, property, XCB_CURRENT_TIME);
        const auto answer = Wait(XCB_SELECTION_NOTIFY);
        if (!answer) return {};
        if (reinterpret_cast<const xcb_selection_notify_event_t*>(answer.get())->property == kNone) {
            Fail(ENODATA);
            return {};
        }
        std::string data;
        xcb_atom_t form = Take(property, data);
        if (form == Atom("INCR")) {
            // Large data comes in pieces, each after the last one was deleted; an empty one ends it.
            data.clear();
            for (size_t size = 0;; size = data.size()) {
                if (!WaitForProperty(property)) return {};
                form = Take(property, data);
                if (data.size() == size) break;
            }
        }
        if (form == target) return data;
        Fail(ENODATA);  // some programs answer with the only form they have, whatever they were asked for
        return {};
    }

private:
    static constexpr int64_t kPatience = 1000;          // ms, for each answer
    static constexpr int64_t kPatienceInAll = 5000;     // ms
    static constexpr uint32_t kLargestData = 64 << 20;  // bytes

    // Appends the property's bytes, deletes it and returns its type. Too many bytes are none, and end the paste.
    xcb_atom_t Take(xcb_atom_t property, std::string& data) {
        const auto request = xcb_get_property(x_, 1, window_, property, XCB_ATOM_ANY, 0, kLargestData / 4);
        const Reply<xcb_get_property_reply_t> reply(xcb_get_property_reply(x_, request, nullptr));
        if (!reply) return kNone;
        const auto* const bytes = static_cast<const char*>(xcb_get_property_value(reply.get()));
        const auto size = static_cast<size_t>(xcb_get_property_value_length(reply.get()));
        if (reply->bytes_after > 0 || data.size() + size > kLargestData) {
            end_ = 0;
            return kNone;
        }
        data.append(bytes, size);
        return reply->type;
    }

    bool WaitForProperty(xcb_atom_t property) {
        while (const auto event = Wait(XCB_PROPERTY_NOTIFY)) {
            const auto& change = *reinterpret_cast<const xcb_property_notify_event_t*>(event.get());
            if (change.atom == property && change.state == XCB_PROPERTY_NEW_VALUE) return true;
        }
        return false;
    }

    // The next event of that kind. Null when the other program takes too long, and then for the rest of the paste.
    Reply<xcb_generic_event_t> Wait(uint8_t kind) {
        xcb_flush(x_);
        const int64_t end = std::min(end_, YSystemClock::Milliseconds() + kPatience);
        while (IsOpen()) {
            const int64_t left = end - YSystemClock::Milliseconds();
            if (left <= 0) break;
            Reply<xcb_generic_event_t> event{xcb_poll_for_event(x_)};
            if (event && (event->response_type & 0x7F) == kind) return event;
            if (!event) {
                pollfd input{xcb_get_file_descriptor(x_), POLLIN, 0};
                poll(&input, 1, static_cast<int>(left));
            }
        }
        end_ = 0;
        Fail(ETIMEDOUT);
        return nullptr;
    }

    int64_t end_ = YSystemClock::Milliseconds() + kPatienceInAll;
};

// The clipboard of a process without a desktop. Never destroyed, as other threads may run when the process ends.
using Forms = std::vector<YSystemClipboard::Form>;
std::atomic<std::shared_ptr<const Forms>>& PrivateForms() {
    static auto& forms = *new std::atomic<std::shared_ptr<const Forms>>(std::make_shared<const Forms>());
    return forms;
}

}  // namespace

bool YSystemClipboard::Put(std::vector<Form> forms) {
    auto owner = std::make_unique<Owner>();
    if (!owner->IsOpen()) {
        PrivateForms() = std::make_shared<const Forms>(std::move(forms));
        return true;
    }
    if (!owner->Take(forms)) return false;

    const auto serve = [](void* argument) -> void* {
        const std::unique_ptr<Owner> served(static_cast<Owner*>(argument));
        try {
            served->Serve();
        } catch (const std::exception&) {  // out of memory: the host is worth more than the clipboard
        }
        return nullptr;
    };
    YSystemThread thread;
    if (!thread.Start(serve, owner.get())) return Fail(EAGAIN);
    owner.release();
    return true;
}

std::optional<YSystemClipboard::Form> YSystemClipboard::Get(const std::vector<std::string>& names) {
    Reader reader;
    if (reader.IsOpen()) {
        for (const std::string& name : names) {
            if (auto data = reader.Read(name)) return Form{name, std::move(*data)};
        }
        return {};
    }
    const auto forms = PrivateForms().load();
    const auto form = std::ranges::find_first_of(*forms, names, {}, &Form::name);
    if (form != forms->end()) return *form;
    Fail(ENODATA);
    return {};
}
