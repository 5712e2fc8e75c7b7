const observers: ResizeObserver[] = []

/**
 * Firefox keeps whatever an observer of sizes follows, and all that once stood around it. Those that are made here let go
 * of each element that leaves, for who follows elements of any kind.
 */
export function observeSizes(tell: ResizeObserverCallback): ResizeObserver {
  const observer = new ResizeObserver(tell)
  observers.push(observer)
  return observer
}

/** Called when the element goes. */
export function endObserving(dom: Element): void {
  for (const observer of observers) observer.unobserve(dom)
}
