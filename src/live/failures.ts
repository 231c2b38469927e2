/** Runs a step of the platform so that throwing, too, becomes a rejection. */
export const invoke = async <Result>(step: () => Result | Promise<Result>) => step()

/** For a step whose failure changes nothing: the call goes on without it. Logs the `complaint`, if there is one. */
export const tolerate = <Result>(step: () => Result | Promise<Result>, complaint?: string) =>
  invoke(step).catch((error) => {
    if (complaint) console.warn(complaint, error)
    return undefined
  })

/** An error's `name` is how browsers say why a device was refused. */
export const errorName = (error: unknown) => (error as Partial<Error> | null | undefined)?.name
