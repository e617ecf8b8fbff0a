// Another program from which things are dragged, such as a file manager. It speaks the desktop's own protocol (XDND),
// so it needs no mouse. One command a line, each with an answer of one line:
//
//   carry TYPE TEXT   adds to what the drag carries; a second text of the same type is a new line of it
//   over X Y          the drag is there on the screen: "none", or the effect that the window offers
//   drop              likewise, when the window has taken it
//   leave
#include <xcb/xcb.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdlib>
#include <iostream>
#include <map>
#include <memory>
#include <sstream>
#include <string>
#include <vector>

namespace {
// Replies of xcb are allocated with malloc and belong to the caller, so free is what releases
// them.
template <class T> using Reply = std::unique_ptr<T, decltype(&std::free)>;
template <class T> Reply<T> Own(T* reply) { return {reply, &std::free}; }

// The source side of one drag. Carry collects data by type, Over finds the window at a place and
// asks what it would do, and Drop or Leave ends the visit. Requests go out through Send, and
// WaitFor blocks until the window replies, handing over the data meanwhile if the window asks for
// it. The target is 0 whenever the drag is over no window that takes part.
class Drag {
public:
    Drag() : mScreen(xcb_setup_roots_iterator(xcb_get_setup(mX)).data), mWindow(xcb_generate_id(mX)) {
        // Never mapped, so it does not appear on the screen. It is there to be named as the source
        // and to receive the replies.
        xcb_create_window(mX, XCB_COPY_FROM_PARENT, mWindow, mScreen->root, 0, 0, 1, 1, 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, mScreen->root_visual, 0, nullptr);
        // A window that wants the data asks the owner of this selection for it, so the ownership
        // has to be in place before the first drag message.
        xcb_set_selection_owner(mX, mWindow, Atom("XdndSelection"), XCB_CURRENT_TIME);
        xcb_flush(mX);
    }

    void Carry(std::string const& type, std::string const& text) {
        std::string& data = mData[Atom(type)];
        // The first text of a type stands alone; later ones follow after a line break, as lists of
        // addresses require.
        data += (data.empty() ? "" : "\r\n") + text;
    }

    std::string Over(int x, int y) {
        xcb_window_t const target = FindWindow(x, y);
        // Within the same window only a new position is sent. On the way to another one the old
        // window hears that the drag has left before the new one hears of it.
        if (target != mTarget) {
            Leave();
            mTarget = target;
            if (target) Enter();
        }
        if (!mTarget) return "none";
        // Both coordinates share one number, x in the upper 16 bits: 300, 200 is sent as 19661000.
        Send("XdndPosition", {mWindow, 0, std::uint32_t(x << 16 | y), XCB_CURRENT_TIME, Atom("XdndActionCopy")});
        auto const answer = WaitFor("XdndStatus");
        // The lowest bit says whether the window would take the drop here. The action at the end
        // counts only if it is set.
        mIsAccepted = answer[1] & 1;
        return mIsAccepted ? EffectOf(answer[4]) : "none";
    }

    std::string Drop() {
        // The protocol allows a drop only after the window has accepted the last position;
        // otherwise the drag just leaves.
        if (!mTarget || !mIsAccepted) {
            Leave();
            return "none";
        }
        Send("XdndDrop", {mWindow, 0, XCB_CURRENT_TIME});
        auto const answer = WaitFor("XdndFinished");
        // The visit is over without a leave message, and the next Over will enter afresh.
        mTarget = 0;
        return answer[1] & 1 ? EffectOf(answer[2]) : "none";
    }

    void Leave() {
        if (mTarget) Send("XdndLeave", {mWindow});
        mTarget = 0;
    }

private:
    using Values = std::array<std::uint32_t, 5>;

    xcb_atom_t Atom(std::string const& name) {
        // Asks the server once for each name; later calls find the number in the map.
        auto const [place, isNew] = mAtoms.try_emplace(name);
        if (isNew) {
            auto const cookie = xcb_intern_atom(mX, false, std::uint16_t(name.size()), name.data());
            place->second = Own(xcb_intern_atom_reply(mX, cookie, nullptr))->atom;
        }
        return place->second;
    }

    std::string EffectOf(xcb_atom_t action) {
        if (action == Atom("XdndActionCopy")) return "copy";
        if (action == Atom("XdndActionMove")) return "move";
        return action == Atom("XdndActionLink") ? "link" : "none";
    }

    // The outermost one there that takes drags. 0: none.
    xcb_window_t FindWindow(int x, int y) {
        // Walks from the root down through the child at this place. The first window that carries
        // the XdndAware property wins, and where there is no further child the walk ends with 0.
        for (xcb_window_t window = mScreen->root; window;) {
            auto const aware = xcb_get_property(mX, false, window, Atom("XdndAware"), XCB_ATOM_ANY, 0, 1);
            if (Own(xcb_get_property_reply(mX, aware, nullptr))->type != XCB_NONE) return window;
            // Translated from the root each time, so x and y stay screen coordinates at any depth.
            auto const place = xcb_translate_coordinates(mX, mScreen->root, window, std::int16_t(x), std::int16_t(y));
            window = Own(xcb_translate_coordinates_reply(mX, place, nullptr))->child;
        }
        return 0;
    }

    void Enter() {
        std::vector<xcb_atom_t> types;
        for (auto const& [type, data] : mData) types.push_back(type);
        xcb_change_property(mX, XCB_PROP_MODE_REPLACE, mWindow, Atom("XdndTypeList"), XCB_ATOM_ATOM, 32,
                            std::uint32_t(types.size()), types.data());
        // The message has room for three types. With more, the lowest flag bit sends the window to
        // the full list, which has just been written to the property.
        bool const readsList = types.size() > 3;
        // Cuts a longer list and fills a shorter one with 0, which means no type.
        types.resize(3);
        Send("XdndEnter", {mWindow, 5u << 24 | readsList, types[0], types[1], types[2]});
    }

    // Goes to the current target, so that must be set before. Values that are not given are 0.
    void Send(char const* type, Values values) {
        xcb_client_message_event_t event{};
        event.response_type = XCB_CLIENT_MESSAGE;
        event.format = 32;
        event.window = mTarget;
        event.type = Atom(type);
        std::ranges::copy(values, event.data.data32);
        xcb_send_event(mX, false, mTarget, 0, reinterpret_cast<char const*>(&event));
        xcb_flush(mX);
    }

    Values WaitFor(char const* type) {
        while (auto const event = Own(xcb_wait_for_event(mX))) {
            // The upper bit marks events that another client sent, as the replies are, and has to
            // be masked out before comparing. Requests for the data must be served here: a window
            // may read it before it replies, and would otherwise wait for us while we wait for it.
            if ((event->response_type & 0x7f) == XCB_SELECTION_REQUEST) {
                HandOver(reinterpret_cast<xcb_selection_request_event_t const&>(*event));
            } else if ((event->response_type & 0x7f) == XCB_CLIENT_MESSAGE) {
                auto const& message = reinterpret_cast<xcb_client_message_event_t const&>(*event);
                if (message.type == Atom(type)) return std::to_array(message.data.data32);
            }
        }
        std::exit(1);  // the screen has gone
    }

    void HandOver(xcb_selection_request_event_t const& request) {
        auto const found = mData.find(request.target);
        // A type that is not carried is answered with empty data, so the one who asks is not left
        // waiting.
        std::string const data = found == mData.end() ? std::string() : found->second;
        xcb_change_property(mX, XCB_PROP_MODE_REPLACE, request.requestor, request.property, request.target, 8,
                            std::uint32_t(data.size()), data.data());
        // Sent after the property has been written, because it tells the requestor that the data
        // is there to be read.
        xcb_selection_notify_event_t answer{};
        answer.response_type = XCB_SELECTION_NOTIFY;
        answer.time = request.time;
        answer.requestor = request.requestor;
        answer.selection = request.selection;
        answer.target = request.target;
        answer.property = request.property;
        xcb_send_event(mX, false, request.requestor, 0, reinterpret_cast<char const*>(&answer));
        xcb_flush(mX);
    }

    // Members are set up in the order of these declarations: the connection and the map of atoms
    // must stand before the screen and the window, which use the connection in the constructor.
    xcb_connection_t* const mX = xcb_connect(nullptr, nullptr);
    std::map<std::string, xcb_atom_t> mAtoms;
    xcb_screen_t const* const mScreen;
    xcb_window_t const mWindow;
    std::map<xcb_atom_t, std::string> mData;
    xcb_window_t mTarget = 0;
    // The window's last word on a position. Drop relies on it and on the target together.
    bool mIsAccepted = false;
};
}  // namespace

int main() {
    Drag drag;
    // Ends when the input is closed, which is how the one who started the program makes it quit.
    for (std::string line; std::getline(std::cin, line);) {
        std::istringstream words(line);
        std::string command, answer = "ok";
        words >> command;
        if (command == "carry") {
            std::string type, text;
            // Skips the space after the type, so that the rest of the line, with its own spaces,
            // is the text: "carry text/plain Dear film," gives "Dear film,".
            words >> type >> std::ws;
            std::getline(words, text);
            drag.Carry(type, text);
        } else if (command == "over") {
            int x = 0, y = 0;
            words >> x >> y;
            answer = drag.Over(x, y);
        } else if (command == "drop") {
            answer = drag.Drop();
        } else {
            drag.Leave();
        }
        // Flushes each answer; left in the buffer, it would keep the other side waiting.
        std::cout << answer << std::endl;
    }
}
