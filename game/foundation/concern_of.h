// Base of the small classes, called concerns, that together form a large class. Each has its own header, source and
// private data. The large class derives from all of them.
#pragma once

template <class Whole, class Self>
class alignas(8) ConcernOf {  // events need this alignment of their receivers
protected:
    // Gives access to the public functions of the other concerns.
    Whole& Me() { return static_cast<Whole&>(static_cast<Self&>(*this)); }
    const Whole& Me() const { return static_cast<const Whole&>(static_cast<const Self&>(*this)); }
};
