#pragma once

namespace ravelo {

class Container;
class Event;
class Node;
struct Touch;

// The rule for all that can be pressed, whatever it looks like: what counts is where the finger is let go.
// Whoever slides off, or scrolls a list, presses nothing.
namespace Press {

// Whether the finger is still on the key on which it came down, and nothing has opened above that meanwhile.
bool isOn(const Node& key, const Touch& touch);

// What a touch event means for a key: it gives way while the finger is on it. True if it was let go there.
bool isClick(Container& key, const Event& event, bool isEnabled);

}  // namespace Press

}  // namespace ravelo
